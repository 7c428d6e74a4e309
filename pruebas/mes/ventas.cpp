/// Every way to sell.
#include "pruebas/mes/mes.h"

#include <algorithm>

namespace tendora::model {
namespace {

// -- the ticket

SaleItem garment_line(std::int64_t index, std::int64_t qty)
{
    // Category ids start at 1 and garments at 0, so index 0 gets id 1; as_typed takes the 1 off
    // again.
    return {index + 1, std::string(garments[index].name), qty, garments[index].price};
}

SaleItem free_line(Month& month)
{
    // Some prices are not round, so totals and percentages come out with odd cents: three at
    // 333.33 make 999.99.
    constexpr std::array usual{35'00, 50'00, 79'90, 150'00, 333'33};
    return {.description = "Prenda", .qty = 1 + month.dice.below(3), .price = month.dice.pick(usual)};
}

/// No garment twice: the till would join the lines.
Cart some_cart(Month& month)
{
    Cart cart;
    const std::int64_t first = month.dice.below(category_count);
    // One to three lines, of neighbouring garments that wrap round at the end: with ten categories
    // and first at 9, the indexes are 1, 0 and 9. They differ as long as there are three
    // categories or more.
    for (std::int64_t line = month.dice.below(3); line >= 0; --line)
        cart.items.push_back(garment_line((first + line) % category_count, 1 + month.dice.below(3)));
    if (month.dice.chance(20))
        cart.items.push_back(free_line(month));
    return cart;
}

// At least one discount comes out: on a line, on the whole ticket, or on both. A line of two at
// 100.00 gets 0.01 to 50.00; the ticket's own discount is at most a sixth of total_of.
Cart with_discounts(Month& month, Cart cart)
{
    const bool on_a_line = month.dice.chance(60);
    if (SaleItem& item = month.dice.pick(cart.items); on_a_line)
        item.discount = 1 + month.dice.below(item.qty * item.price / 4);
    if (!on_a_line || month.dice.chance(40))
        cart.discount = 1 + month.dice.below(total_of(cart) / 6);
    return cart;
}

Cart any_cart(Month& month)
{
    Cart cart = some_cart(month);
    return month.dice.chance(25) ? with_discounts(month, cart) : cart;
}

// A line without a category is typed as 2*79.90, a garment at its list price as quantity and name,
// and one at another price as price and letter. That last form carries no quantity, so it fits a
// line of one piece only.
std::string as_typed(const SaleItem& item)
{
    const std::string price = format_cents_plain(item.price);
    if (!item.category_id)
        return fmt::format("{}*{}", item.qty, price);
    const Garment& garment = garments[*item.category_id - 1];
    return item.price == garment.price ? fmt::format("{}*{}", item.qty, garment.name) : price + garment.letter;
}

// An empty line means the whole ticket, and an amount of 0 leaves the till alone.
void give_discount(Desk& till, const std::string& line, Cents amount)
{
    if (amount == 0)
        return;
    till.press(Key::f9);
    if (!line.empty()) {
        till.click("Todo el ticket");
        till.click(line);
    }
    till.click("Cantidad $");
    till.fill("Cantidad", amount);
    if (till.has_field("NIP"))
        till.fill("NIP", everybodys_pin);
    till.press(Key::enter);
}

void ring_up(Desk& till, const Cart& cart, const Client* client)
{
    till.press(Key::f1);
    for (const SaleItem& item : cart.items)
        till.enter(as_typed(item));
    // Discounts come after all lines are in. A line is found by its caption, with its place from 1
    // and its sum before the discount, so number has to go up for lines without a discount too.
    for (int number = 1; const SaleItem& item : cart.items)
        give_discount(till, fmt::format("{}. {} ({})", number++, item.description, pesos(item.qty * item.price)),
                      item.discount);
    give_discount(till, "", cart.discount);
    if (client)
        till.enter(phone_of(*client));
}

// -- paid at once

enum class Tender { InCash, ByCard, ByTransfer, Mixed };

Client* perhaps_a_client(Month& month)
{
    return month.dice.chance(40) ? month.some_client() : nullptr;
}

void choose_payment(Month& month, Purchase& purchase, Cents due, Tender tender)
{
    constexpr Cents banknote = 50'00;
    if (tender == Tender::ByCard || tender == Tender::ByTransfer) {
        purchase.paid[tender == Tender::ByCard ? Card : Transfer] = due;
        return;
    }
    // Card takes at most half of the sum, the transfer at most half of the rest, and cash what
    // remains: of 200.00, 60.00 by card and 40.00 by transfer leave 100.00 in cash.
    if (tender == Tender::Mixed)
        for (const Method method : {Card, Transfer})
            due -= purchase.paid[method] = month.dice.below(due / 2 + 1);
    // Unless paid exactly, rounded up to whole banknotes of 50.00, so that there can be change:
    // 123.40 becomes 150.00, while 100.00 stays.
    purchase.paid[Cash] = month.dice.chance(30) ? due : (due + banknote - 1) / banknote * banknote;
}

/// The ticket has been rung up.
bool charge(Month& month, Purchase purchase, Tender tender, Cents credit = 0)
{
    Desk& till = month.till;
    choose_payment(month, purchase, total_of(purchase.cart) - credit - purchase.from_wallet, tender);
    // The book sells before the till does; its newest ticket then gives the number, total and kept
    // cash that the screen has to show.
    EXPECT_EQ(month.book.sell(true, purchase), "");
    till.press(Key::f12);
    if (purchase.from_wallet > 0)
        till.fill("Monedero", purchase.from_wallet);
    for (const Method method : {Card, Transfer, Cash})
        if (purchase.paid[method] > 0)
            till.fill(method_labels[method], purchase.paid[method]);
    till.press(Key::enter);

    const Ticket& ticket = month.book.tickets.back();
    till.expect({fmt::format("Ticket {} · Total {}", ticket.number, pesos(total_of(ticket.cart) - credit))});
    // The book's ticket holds the cash that stays, the purchase what was handed over: 150.00 given
    // for 123.40 has to show 26.60.
    if (const Cents change = purchase.paid[Cash] - ticket.paid[Cash]; change > 0)
        till.expect({"Cambio: " + pesos(change)});
    return true;
}

bool sell(Month& month, const Purchase& purchase, Tender tender)
{
    ring_up(month.till, purchase.cart, purchase.client);
    return charge(month, purchase, tender);
}

// The tender is a template argument so that each instance takes only the Month, as the table of
// deeds needs.
template <Tender tender>
bool sell_plainly(Month& month)
{
    return sell(month, {some_cart(month), perhaps_a_client(month)}, tender);
}

bool sell_with_discount(Month& month)
{
    return sell(month, {with_discounts(month, some_cart(month)), perhaps_a_client(month)}, Tender::InCash);
}

bool sell_with_percent_off(Month& month)
{
    Cart cart = some_cart(month);
    ring_up(month.till, cart, nullptr);
    const std::int64_t percent = 1 + month.dice.below(9);
    // Rounded to the nearest cent, halves up: 5 % of 79.90 is 3.995 and gives 4.00. It is set
    // after ring_up, which would otherwise type it as an amount.
    cart.discount = (total_of(cart) * percent + 50) / 100;
    month.till.press(Key::f9);
    month.till.enter(std::to_string(percent));
    return charge(month, {cart}, Tender::Mixed);
}

bool sell_at_free_prices(Month& month)
{
    SaleItem marked_down = garment_line(month.dice.below(category_count), 1);
    marked_down.price -= 1 + month.dice.below(50'00);
    return sell(month, {{.items = {free_line(month), marked_down}}}, Tender::InCash);
}

bool sell_from_wallet(Month& month)
{
    const auto has_points = [&](const Client& one) { return is_listed(one) && month.book.wallet(one).balance > 0; };
    Purchase purchase{any_cart(month), month.some(month.book.clients, has_points)};
    if (!purchase.client)
        return false;
    // No more than the ticket costs or the wallet holds: with 300.00 to pay and a balance of
    // 120.00, at most 120.00.
    purchase.from_wallet =
        month.some_of(std::min(total_of(purchase.cart), month.book.wallet(*purchase.client).balance));
    return sell(month, purchase, month.dice.chance(50) ? Tender::InCash : Tender::Mixed);
}

Client& welcome(Month& month)
{
    return month.book.clients.emplace_back(Client{{std::ssize(month.book.clients) + 1}});
}

bool sell_to_a_new_customer(Month& month)
{
    const Purchase purchase{some_cart(month), &welcome(month)};
    ring_up(month.till, purchase.cart, purchase.client);
    // The phone number is new to the till, so the name follows it before the payment.
    month.till.enter(name_of(*purchase.client));
    return charge(month, purchase, Tender::InCash);
}

bool exchange(Month& month)
{
    Ticket* const earlier = month.some(month.book.tickets, [&](const Ticket& ticket) {
        return ticket.kind == "contado" && !ticket.cancelled && ticket.day == month.book.day &&
               !ticket.cart.items.empty();
    });
    if (!earlier)
        return false;
    const std::int64_t line = month.dice.below(std::ssize(earlier->cart.items));
    const std::int64_t pieces = month.some_of(earlier->cart.items[line].qty);
    Purchase purchase{.cart = some_cart(month), .earlier = earlier, .returned = {{line, pieces}}};
    // The returned pieces are worth the difference between the ticket before and after, not
    // quantity times price, so that discounts count too.
    const Cents credit = total_of(earlier->cart) - total_of(*after_return(earlier->cart, purchase.returned));
    // The new cart has to cover the credit, or the sum due would be negative: against a credit of
    // 250.00, one piece at 100.00 grows to three.
    while (total_of(purchase.cart) < credit)
        ++purchase.cart.items[0].qty;

    open_ticket(month, *earlier);
    get_leave_to_cancel(month);
    month.till.click("Hacer cambio");
    for (std::int64_t piece = 0; piece < pieces; ++piece)
        month.till.click("+", static_cast<int>(line));
    month.till.expect({"Saldo a favor del cliente: " + pesos(credit)});
    month.till.click("Ir a Cobrar con el saldo");
    ring_up(month.till, purchase.cart, nullptr);
    return charge(month, purchase, month.dice.chance(50) ? Tender::InCash : Tender::Mixed, credit);
}

bool sell_from_the_phone(Month& month)
{
    Purchase purchase{some_cart(month), perhaps_a_client(month)};
    purchase.paid[Card] = total_of(purchase.cart);
    Json lines = Json::array();
    for (const SaleItem& item : purchase.cart.items)
        lines.push_back({{"categoria", item.category_id ? Json(*item.category_id) : Json()},
                         {"piezas", item.qty},
                         {"precio", item.price}});
    const Json order{{"clave", to_stored_timestamp(month.book.now.at)},
                     {"lineas", lines},
                     {"telefono", purchase.client ? phone_of(*purchase.client) : ""}};
    EXPECT_EQ(month.book.sell(true, purchase), "");
    // One or two posts of the same order, as chance counts as 0 or 1. The book sold once, so the
    // repeat, with the same "clave", has to give the same ticket and total again.
    for (int tries = 1 + month.dice.chance(30); tries > 0; --tries) // the first answer was lost
        EXPECT_EQ(row_of(month.phone.post("/api/cobrar", order), {"ticket", "total"}),
                  row(month.book.tickets.back().number, purchase.paid[Card]));
    return true;
}

// -- paid later

bool sell_on_credit(Month& month)
{
    Client* const client = month.some_client();
    const Cart cart = any_cart(month);
    const Cents first = month.dice.chance(50) ? month.dice.below(total_of(cart)) : 0;
    const Method method = month.some_method();
    Desk& till = month.till;
    // The client is tested first, since some_client may return null. If the book refuses, the deed
    // ends before the till is touched.
    if (!client || !month.book.sell_on_credit(true, *client, cart, first, method, till.user() == owner).empty())
        return false;
    ring_up(till, cart, client);
    till.press(Key::f10);
    if (first > 0) {
        till.fill("Pago inicial", first);
        till.click(method_labels[method]);
    }
    // The debt is read after the book's sale and includes it: with a limit of 1,000.00, an old
    // debt of 900.00 and 200.00 more, the till wants leave. With a limit of 0 there is nothing to
    // click.
    if (client->limit > 0 && month.book.debt(*client) > client->limit)
        till.click("Autorizo pasar el límite");
    till.click("Registrar crédito");
    till.expect({"Saldo: " + pesos(month.book.debt(*client))});
    return true;
}

bool lay_away(Month& month)
{
    Client* const client = month.some_client();
    const Cart cart = any_cart(month);
    // From 0.01 up to the whole total. One paid in full still waits for deliver.
    const Cents deposit = 1 + month.dice.below(total_of(cart));
    const Method method = month.some_method();
    if (!client || !month.book.lay_away(true, *client, cart, deposit, method).empty())
        return false;
    Desk& till = month.till;
    ring_up(till, cart, client);
    till.press(Key::f11);
    till.fill("Anticipo", deposit);
    till.click(method_labels[method]);
    till.click("Registrar apartado");
    till.expect({"Resta: " + pesos(total_of(cart) - deposit)});
    return true;
}

bool deliver(Month& month)
{
    Hold* const hold = month.some(month.book.holds, [&](const Hold& one) {
        return one.status == "activo" && month.book.paid(one) >= total_of(one.cart);
    });
    if (!hold)
        return false;
    open_layaway(month, *hold);
    EXPECT_EQ(month.book.deliver(*hold), "");
    month.till.click("Entregar prendas");
    return true;
}

// sell_on_credit stands here twice, because the book is told whether the owner is at the till.
constexpr Deed deeds[]{
    {"sale in cash", 12, Deed::Cashier, sell_plainly<Tender::InCash>},
    {"sale by card", 4, Deed::Cashier, sell_plainly<Tender::ByCard>},
    {"sale by transfer", 3, Deed::Cashier, sell_plainly<Tender::ByTransfer>},
    {"sale, mixed", 4, Deed::Cashier, sell_plainly<Tender::Mixed>},
    {"sale with a discount", 4, Deed::Cashier, sell_with_discount},
    {"sale with a percentage off", 2, Deed::Cashier, sell_with_percent_off},
    {"sale at free prices", 3, Deed::Cashier, sell_at_free_prices},
    {"sale from a wallet", 4, Deed::Cashier, sell_from_wallet},
    {"sale to a new customer", 3, Deed::Cashier, sell_to_a_new_customer},
    {"sale on credit", 4, Deed::Cashier, sell_on_credit},
    {"sale on credit by the owner", 1, Deed::Owner, sell_on_credit},
    {"sale by card, phone", 3, Deed::Phone, sell_from_the_phone},
    {"exchange", 4, Deed::Cashier, exchange},
    {"layaway", 6, Deed::Cashier, lay_away},
    {"layaway delivered", 3, Deed::Cashier, deliver},
};

} // namespace

std::span<const Deed> sales()
{
    return deeds;
}

} // namespace tendora::model
