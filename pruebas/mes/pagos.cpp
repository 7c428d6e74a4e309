/// Money that comes or goes without a sale.
#include "pruebas/mes/mes.h"

namespace tendora::model {
namespace {

// -- from customers

template <Where where>
bool pay_debt(Month& month)
{
    Ledger& book = month.book;
    Client* const client =
        month.some(book.clients, [&](const Client& one) { return is_listed(one) && book.debt(one) > 0; });
    // False tells the caller that the deed had no occasion; neither the book nor the screen has
    // been touched.
    if (!client)
        return false;
    // From one cent up to the whole debt, never more. The filter above guarantees a debt above 0,
    // which the throw needs.
    const Cents amount = month.some_of(book.debt(*client));
    const Method method = month.some_method();
    // The book takes the payment first, so the balance expected on the screen below is already the
    // reduced one. An empty text means that the book did not refuse.
    EXPECT_EQ(book.pay_debt(*client, amount, method), "");
    if (where == OnThePhone) {
        month.phone.operate("credito_abono",
                            {{"cliente", client->number}, {"monto", amount}, {"forma", method_names[method]}});
        return true;
    }
    open_customer(month.till, "Créditos", *client);
    month.till.fill("Abono", amount);
    month.till.click(method_labels[method]);
    month.till.click("Abonar");
    month.till.expect({"Saldo: " + pesos(book.debt(*client))});
    return true;
}

// Unlike a payment on credit, this one enters the book last. Until then rest() gives the amount
// before the payment: with 500.00 to pay and 200.00 paid, the screen must show 300.00.
template <Where where>
bool pay_layaway(Month& month)
{
    Ledger& book = month.book;
    const auto rest = [&](const Hold& hold) { return total_of(hold.cart) - book.paid(hold); };
    Hold* const hold =
        month.some(book.holds, [&](const Hold& one) { return one.status == "activo" && rest(one) > 0; });
    if (!hold)
        return false;
    const Cents amount = month.some_of(rest(*hold));
    const Method method = month.some_method();
    if (where == OnThePhone) {
        // The action gets the amount as formatted text, whereas the operations sent through
        // operate() carry the bare number of cents.
        month.phone.act("abono", hold->number, layaway_fingerprint(month, *hold),
                        {{"monto", format_cents_plain(amount)}, {"forma", method_names[method]}});
    } else {
        open_layaway(month, *hold);
        month.till.fill("Abono", amount);
        month.till.click(method_labels[method]);
        month.till.click("Abonar");
        month.till.expect({"Resta: " + pesos(rest(*hold) - amount)});
    }
    EXPECT_EQ(book.pay_hold(*hold, amount, method), "");
    return true;
}

// -- in and out of the drawer

void enter_cash_movement(Desk& desk, std::string_view button, Cents amount)
{
    desk.go_to("Caja y corte");
    desk.click(button);
    desk.fill("Cantidad", amount);
    desk.fill("Motivo", "Cambio");
    // The PIN is filled in only where the dialog asks for it.
    if (desk.has_field("NIP"))
        desk.fill("NIP", everybodys_pin);
    desk.press(Key::enter);
}

// The book is asked first, and if it refuses, nothing is done on screen or phone. It takes a
// withdrawal as a negative amount, while the program gets the positive one with the button or the
// operation telling the direction.
template <Where where, Reason reason>
bool move_cash(Month& month)
{
    constexpr bool out = reason == Reason::Withdrawal;
    // A withdrawal takes at most half the drawer: with 1,000.00 in it, 0.01 to 500.00. The lower
    // bound of 1 keeps the throw's range from being 0 when the drawer is empty.
    const Cents amount = 1 + month.dice.below(out ? std::max<Cents>(1, month.book.drawer() / 2) : 500'00);
    if (!month.book.move_cash(out ? -amount : amount).empty())
        return false;
    if (where == OnThePhone) {
        month.phone.operate(out ? "retiro_agregar" : "ingreso_agregar", {{"monto", amount}, {"motivo", "Banco"}});
        return true;
    }
    enter_cash_movement(month.desk(where), out ? "Nuevo retiro (F8)" : "Meter dinero", amount);
    return true;
}

/// Money comes in only at the till, so nothing goes into the book.
bool try_cash_in_at_home(Month& month)
{
    // The book stays as it is, so the check of the tables after this deed would also notice money
    // that had come in after all.
    enter_cash_movement(month.home, "Meter dinero", 100'00);
    month.home.close_dialogs();
    EXPECT_TRUE(month.home.shows("solo se manejan en la caja del negocio"));
    return true;
}

// -- to the staff and the suppliers

struct Source {
    // What a phone's request sends as "origen".
    std::string_view code;
    // What the drop-down at a computer shows for the same source.
    std::string_view label;
};
constexpr Source drawer{"caja", "Efectivo de la caja"};
constexpr Source pocket{"bolsa", "Su bolsa (efectivo propio)"};

/// Mostly the drawer, if it holds that much; then the withdrawal is in the book.
Source pay_out(Month& month, Cents amount)
{
    // Not a mere choice: when the drawer is taken, the withdrawal is booked here. Call it once for
    // each payment and hand its result on to the screen or the request. If the throw misses, the
    // book is not asked at all; if the book refuses, the money comes from the pocket.
    return month.dice.chance(70) && month.book.move_cash(-amount).empty() ? drawer : pocket;
}

// The book gets the finished total, the program only its parts, so its own sum is put to the test.
// With no overtime, a bonus of 50.00 and deductions of 100.00, both must reach 2,250.00.
template <Where where>
bool pay_wage(Month& month)
{
    const Cents extra = month.book.overtime_of_the_week();
    const Cents bonus = month.dice.below(200'00);
    // At most 1,499.99, so the total stays at 800.01 or more and is never a negative payment.
    const Cents deducted = month.dice.below(1'500'00);
    const Cents total = weekly_wage + extra + bonus - deducted;
    const Source source = pay_out(month, total);
    month.book.wages.push_back({{.made = month.book.now}, "Ana", total});
    if (where == OnThePhone) {
        const std::string day = to_stored_day(month.today());
        month.phone.operate("pago_registrar", {{"usuario", ana.id},
                                               {"tipo", "otro"},
                                               {"desde", day},
                                               {"hasta", day},
                                               {"base", weekly_wage},
                                               {"extra", extra},
                                               {"otros", bonus},
                                               {"descuentos", deducted},
                                               {"origen", source.code}});
        return true;
    }
    Desk& desk = month.desk(where);
    desk.go_to("Pagos");
    desk.click("Empleadas");
    // The two texts side by side single out the right button: the search returns the first of
    // them, "Pagar" itself, which is at distance 0 from its own place.
    desk.click_in_row({"Pagar", "Anotar horas extra"}, "Pagar");
    desk.fill("Bono u otro", bonus);
    desk.fill("Descuentos", deducted);
    // The drop-down is expected to start on the pocket; if that is the source, nothing is clicked.
    desk.choose(pocket.label, source.label);
    desk.click("Registrar y dar recibo");
    desk.expect({fmt::format("Pago de {} a Ana registrado.", pesos(total))});
    return true;
}

// Goes into the book among the wages, with no note of which of the two benefits it was. The amount
// lies between 200.00 and 999.99.
bool pay_benefit(Month& month)
{
    const Cents amount = 200'00 + month.dice.below(800'00);
    const Source source = pay_out(month, amount);
    month.book.wages.push_back({{.made = month.book.now}, "Ana", amount});
    Desk& till = month.till;
    till.go_to("Pagos");
    till.click("Empleadas");
    till.click(month.dice.chance(50) ? "Aguinaldo" : "Vacaciones");
    till.fill("Monto", amount);
    till.choose(pocket.label, source.label);
    till.click("Registrar y dar recibo");
    return true;
}

template <Where where>
bool note_overtime(Month& month)
{
    // Steps of two cents from an odd start give only odd amounts: 50.01, 50.03 and so on up to
    // 149.99.
    const Cents pay = 50'01 + 2 * month.dice.below(50'00); // never the law's own, which is stored as 0
    // No cash moves yet, so pay_out is not called; the amount reaches a payment through
    // overtime_of_the_week() in pay_wage.
    month.book.overtime.push_back({{.made = month.book.now}, "Ana", pay});
    Desk& desk = month.desk(where);
    desk.go_to("Pagos");
    desk.click("Empleadas");
    desk.click("Anotar horas extra");
    desk.fill("Pago", pay);
    desk.click("Guardar horas extra");
    return true;
}

template <Where where>
bool buy_bale(Month& month)
{
    const Cents price = 800'00 + month.dice.below(2'000'00);
    const Cents paid = month.some_of(price);
    const Source source = pay_out(month, paid);
    // Bales are numbered in the order they are added, and pay_bale later sends that number to the
    // program as the id. Both ways of adding one must therefore append to the same list. What was
    // not paid today stays as owed: 1,000.00 less 300.00 leaves 700.00.
    month.book.bales.push_back({{std::ssize(month.book.bales) + 1, month.book.now}, price, price - paid});
    if (where == OnThePhone) {
        month.phone.operate(
            "paca_agregar",
            {{"dia", to_stored_day(month.today())}, {"total", price}, {"pagado", paid}, {"origen", source.code}});
        return true;
    }
    Desk& desk = month.desk(where);
    desk.go_to("Pagos");
    desk.click("Pacas");
    desk.fill("Precio total", price);
    desk.fill("Pagado hoy", paid);
    desk.choose(desk.shows(pocket.label) ? pocket.label : drawer.label, source.label); // it keeps the last one
    desk.click("Guardar paca");
    return true;
}

bool note_bale(Month& month)
{
    const Cents price = 800'00 + month.dice.below(2'000'00);
    // Nothing is owed, as the field keeps its 0, and no cash leaves the drawer. pay_bale therefore
    // passes over such a bale.
    month.book.bales.push_back({{std::ssize(month.book.bales) + 1, month.book.now}, price});
    open_report(month.till, "Hoy", "Ganancia");
    month.till.fill("Pagaste", price);
    month.till.click("Guardar paca");
    return true;
}

template <Where where>
bool pay_bale(Month& month)
{
    // Only bales with something left to pay; one paid in full on the first day is never chosen.
    Bale* const bale = month.some(month.book.bales, [](const Bale& one) { return one.owed > 0; });
    if (!bale)
        return false;
    const Cents amount = month.some_of(bale->owed);
    const Source source = pay_out(month, amount);
    // Keeps the former debt, because the row on the screen still shows it: with 500.00 owed and
    // 200.00 paid, the book goes to 300.00 while the row is sought by 500.00.
    const Cents owed = std::exchange(bale->owed, bale->owed - amount);
    if (where == OnThePhone) {
        month.phone.operate("paca_abonar", {{"id", bale->number}, {"monto", amount}, {"origen", source.code}});
        return true;
    }
    Desk& desk = month.desk(where);
    desk.go_to("Pagos");
    desk.click("Pacas");
    // The row begins with its own button, so the nearest one is the button found.
    desk.click_in_row({"Abonar", pesos(owed), "Sin proveedor"}, "Abonar");
    desk.fill("Abono", amount);
    desk.choose(pocket.label, source.label);
    desk.click("Registrar abono");
    return true;
}

// Each entry's performer has to suit the place its function is made for: who decides on the login,
// the signature and the refresh, the template argument on whose hands do the work. Names must
// differ, since the count of what was played is kept by name.
constexpr Deed deeds[]{
    {"payment on credit", 4, Deed::Cashier, pay_debt<AtTheTill>},
    {"payment on credit, phone", 1, Deed::Phone, pay_debt<OnThePhone>},
    {"payment on a layaway", 6, Deed::Cashier, pay_layaway<AtTheTill>},
    {"payment on a layaway, phone", 2, Deed::Phone, pay_layaway<OnThePhone>},
    {"cash in", 1, Deed::Cashier, move_cash<AtTheTill, Reason::Deposit>},
    {"cash in, phone", 1, Deed::Phone, move_cash<OnThePhone, Reason::Deposit>},
    {"withdrawal", 3, Deed::Cashier, move_cash<AtTheTill, Reason::Withdrawal>},
    {"withdrawal, phone", 1, Deed::Phone, move_cash<OnThePhone, Reason::Withdrawal>},
    {"withdrawal, second computer", 1, Deed::Home, move_cash<AtHome, Reason::Withdrawal>},
    {"cash in refused, second computer", 1, Deed::Home, try_cash_in_at_home},
    {"Christmas bonus or vacation pay", 1, Deed::Owner, pay_benefit},
    {"wage, second computer", 1, Deed::Home, pay_wage<AtHome>},
    {"wage", 1, Deed::Owner, pay_wage<AtTheTill>},
    {"wage, phone", 1, Deed::Phone, pay_wage<OnThePhone>},
    {"overtime", 1, Deed::Owner, note_overtime<AtTheTill>},
    {"overtime, second computer", 1, Deed::Home, note_overtime<AtHome>},
    {"bale", 1, Deed::Owner, buy_bale<AtTheTill>},
    {"bale, phone", 1, Deed::Phone, buy_bale<OnThePhone>},
    {"bale, second computer", 1, Deed::Home, buy_bale<AtHome>},
    {"bale noted in the reports", 1, Deed::Owner, note_bale},
    {"payment on a bale, second computer", 1, Deed::Home, pay_bale<AtHome>},
    {"payment on a bale", 1, Deed::Owner, pay_bale<AtTheTill>},
    {"payment on a bale, phone", 1, Deed::Phone, pay_bale<OnThePhone>},
};

} // namespace

std::span<const Deed> payments()
{
    // The array lives as long as the program, so pointers to its entries can be kept in the deck.
    return deeds;
}

} // namespace tendora::model
