/*
 * Plays the customers' side of the shop: sales, cancellations, credit, layaways and the wallet,
 * written as rows and mirrored in the fields of the history. A sale first hands over a layaway
 * that is paid up, if one waits; otherwise pieces are chosen and go out on credit or for cash.
 * Debts are then worn down in instalments, while layaways are paid until they can be delivered or
 * are given up. Money paid by known customers feeds the wallet, which later sales may spend. There
 * must be buyers before the first sale, because one is drawn from them.
 */
#include "comun/codigos.h"
#include "muestra/historia.h"
#include "muestra/surtido.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

namespace tendora {

namespace {

// In cents: each 5,000 pesos paid bring 100 pesos. The note written in earn() spells out the step,
// so the two change together.
constexpr Cents wallet_step = 500'000;
constexpr Cents wallet_reward = 10'000;

// The discount belongs to the line, not to the piece: two pieces at 15,000 with a discount of
// 1,000 make 29,000.
Cents total_of(std::span<const SaleItem> items)
{
    Cents total = 0;
    for (const SaleItem& item : items)
        total += item.qty * item.price - item.discount;
    return total;
}

/// What is paid of a sum in small steps: about an eighth, in tens, and never so little that it takes for ever.
Cents instalment(Cents whole, Cents owed)
{
    // The divisions run left to right and drop the remainder: for 100,000, an eighth is 12,500,
    // cut to 12,000. For 10,000 the floor of 2,000 wins. The outer min keeps the last payment from
    // passing what is owed, so a debt ends at exactly zero.
    constexpr Cents ten_pesos = 1'000;
    return std::min(owed, std::max(2 * ten_pesos, whole / 8 / ten_pesos * ten_pesos));
}

} // namespace

Result<void> History::welcome_customers(std::int64_t known)
{
    // `known` is the total to reach, not how many to add; with enough buyers already there,
    // nothing happens.
    while (std::ssize(m_buyers) < known) {
        const std::int64_t number = std::ssize(m_buyers);
        // Buyers 0, 5, 10 and so on get credit, from 2,000 to 5,000 pesos; sell() counts on this
        // spacing. The dice are thrown for those buyers only.
        const Cents limit = number % 5 == 0 ? (2 + m_dice.below(4)) * 1'000 * peso : 0;
        Buyer buyer{.name = sample_customer_name(number), .credit_limit = limit};
        TRY(m_db.run("INSERT INTO customers(name,phone,address,notes,credit_limit,created_at) "
                     "VALUES(?1,?2,?3,?4,?5,?6)",
                     buyer.name, sample_phone(number), sample_address(number), sample_notes(number), limit, m_now));
        // Read before log() or any other write, since another insert would replace the id.
        buyer.id = m_db.last_insert_id();
        TRY(log(admin, "cliente", fmt::format("{} (límite {})", buyer.name, format_money(limit))));
        m_buyers.push_back(std::move(buyer));
    }
    return {};
}

Result<void> History::sell()
{
    if (!m_paid_up.empty()) {
        // Taken out of the list before delivery, so it cannot be handed over twice.
        const Layaway layaway = std::move(m_paid_up.back());
        m_paid_up.pop_back();
        return deliver(layaway);
    }
    std::vector<SaleItem> items = choose_pieces();
    // Rounds down to a multiple of five, so a draw of 13 gives buyer 10: one of those welcomed
    // with a credit limit.
    const auto buyer = static_cast<std::size_t>(m_dice.below(std::ssize(m_buyers)) / 5 * 5);
    const Buyer& asking = m_buyers[buyer];
    // The new total counts in full against the limit, even though sell_on_credit() may take a
    // first payment.
    if (m_dice.chance(13) && asking.debt + total_of(items) <= asking.credit_limit)
        return sell_on_credit(buyer, items);
    return sell_for_cash(std::move(items));
}

// Needs at least one item, as the first one carries the line discount.
Result<void> History::sell_for_cash(std::vector<SaleItem> items)
{
    Cents discount = 0;
    if (m_dice.chance(4)) {
        // Two discounts together: a tenth off one piece of the first line, then a twentieth of the
        // reduced sum, in whole pesos. For a single piece at 25,000 that is 2,500 off the line,
        // leaving 22,500, then 1,100 off the ticket, so 21,400 is due.
        items.front().discount = items.front().price / 10;
        discount = total_of(items) / 20 / peso * peso;
    }
    const Cents total = total_of(items) - discount;
    // Points into `m_buyers`, which holds good because nothing in this method adds a buyer.
    Buyer* buyer = m_dice.chance(25) ? &m_dice.pick(m_buyers) : nullptr;
    // Never more than the balance or the ticket, so neither the wallet nor the sum left to pay
    // goes below zero.
    const Cents from_wallet = buyer && m_dice.chance(50) ? std::min(buyer->wallet, total) : 0;
    const Payment payment = choose_payment(total - from_wallet);
    const std::optional<Id> customer = buyer ? std::optional(buyer->id) : std::nullopt;

    TRY(m_db.run(
        "INSERT INTO sales(shift_id,user_id,customer_id,created_at,kind,total,cash,card,change_given,discount,"
        "transfer,wallet_used) VALUES(?1,?2,?3,?4,'contado',?5,?6,?7,?8,?9,?10,?11)",
        m_shift, m_cashier, customer, m_now, total, payment.cash, payment.card, payment.change, discount,
        payment.transfer, from_wallet));
    const Id sale = m_db.last_insert_id();
    if (buyer) {
        // The negative amount lowers the balance. What the wallet paid is also left out of earn(),
        // so a reward does not earn another.
        if (from_wallet > 0)
            TRY(write_wallet(*buyer, WalletKind::use, -from_wallet, 0, sale, ""));
        TRY(earn(*buyer, total - from_wallet, sale, ""));
    }
    TRY(write_items(sale, items));
    move_stock(items, -1);
    // The drawer keeps only the cash less the change, not the notes handed over.
    TRY(move_money(MovementKind::sale, PaymentMethod::cash, payment.cash - payment.change, {}, sale));
    TRY(move_money(MovementKind::sale, PaymentMethod::card, payment.card, {}, sale));
    TRY(move_money(MovementKind::sale, PaymentMethod::transfer, payment.transfer, {}, sale));
    if (items.front().discount > 0)
        TRY(log(m_cashier, "descuento",
                fmt::format("Ticket {}: {}", sale, format_money(discount + items.front().discount))));
    // A cancelled sale would turn the wallet back as well: here only strangers change their minds.
    if (!buyer)
        m_last_sale = CashSale{sale, total, payment, std::move(items)};
    return {};
}

History::Payment History::choose_payment(Cents due)
{
    // Out of a hundred draws, 20 pay by card, 8 by transfer, 8 half by card and half in cash, and
    // the rest in cash.
    const std::int64_t way = m_dice.below(100);
    if (way < 20)
        return {.card = due};
    if (way < 28)
        return {.transfer = due};
    const Cents by_card = way < 36 ? due / 2 : 0;
    constexpr std::array<Cents, 4> notes{1 * peso, 50 * peso, 100 * peso, 500 * peso};
    const Cents note = m_dice.pick(notes);
    // Rounds up to whole notes of the drawn kind: 34,550 due in notes of 10,000 gives 40,000 in
    // cash and 5,450 in change. With nothing due, both are zero.
    const Cents cash = (due - by_card + note - 1) / note * note;
    return {.cash = cash, .change = cash - (due - by_card), .card = by_card};
}

Result<void> History::cancel_last_sale()
{
    if (!m_last_sale)
        return {};
    const CashSale sale = std::move(*m_last_sale);
    // Moving the value out does not empty the optional, so it is reset here. This comes before the
    // check of the drawer: a sale that cannot be refunded is forgotten, not tried again later.
    m_last_sale.reset();
    constexpr std::array<std::string_view, 2> reasons{
        "Se arrepintió",
        "Dice que su hermana ya se la había comprado ayer y que no le habíamos avisado del cambio"};
    const std::string_view reason = m_dice.pick(reasons);
    const Cents cash = sale.payment.cash - sale.payment.change;
    // Only the cash part has to be in the drawer; card and transfer do not touch it.
    if (cash > expected_cash(m_drawer))
        return {};
    TRY(m_db.run(
        "UPDATE sales SET status='cancelada', cancelled_at=?2, cancelled_by=?3, cancel_reason=?4 WHERE id=?1",
        sale.id, m_now, admin, reason));
    move_stock(sale.items, 1);
    TRY(move_money(MovementKind::cancellation, PaymentMethod::cash, cash, {}, sale.id, reason));
    TRY(move_money(MovementKind::cancellation, PaymentMethod::card, sale.payment.card, {}, sale.id, reason));
    TRY(move_money(MovementKind::cancellation, PaymentMethod::transfer, sale.payment.transfer, {}, sale.id,
                   reason));
    return log(admin, "cancelacion", fmt::format("Ticket {} ({}): {}", sale.id, format_money(sale.total), reason));
}

// -- credit

Result<void> History::sell_on_credit(std::size_t index, std::span<const SaleItem> items)
{
    Buyer& buyer = m_buyers[index];
    const Cents total = total_of(items);
    // The first payment, if there is one, is about an eighth: 12,000 of 96,000, leaving a debt of
    // 84,000. A ticket of 2,000 or less is paid whole.
    const Cents first = m_dice.chance(50) ? instalment(total, total) : 0;
    TRY(m_db.run("INSERT INTO sales(shift_id,user_id,customer_id,created_at,kind,total,cash) "
                 "VALUES(?1,?2,?3,?4,'credito',?5,?6)",
                 m_shift, m_cashier, buyer.id, m_now, total, first));
    const Id sale = m_db.last_insert_id();
    TRY(write_items(sale, items));
    move_stock(items, -1);
    TRY(move_money(MovementKind::credit_payment, PaymentMethod::cash, first, buyer.id, sale, "Pago inicial"));
    TRY(earn(buyer, first, sale, "Pago inicial de crédito"));
    // Tested before the debt is raised: a debt of zero means that the buyer is not on the list
    // yet.
    if (buyer.debt == 0 && total > first)
        m_debtors.push_back(index);
    buyer.debt += total - first;
    return log(m_cashier, "venta_credito",
               fmt::format("Ticket {}: {} a {}", sale, format_money(total), buyer.name));
}

Result<void> History::sell_wholesale()
{
    Buyer buyer{.name = std::string(wholesale_customer), .credit_limit = wholesale_limit};
    TRY(m_db.run("INSERT INTO customers(name,credit_limit,created_at) VALUES(?1,?2,?3)", buyer.name,
                 buyer.credit_limit, m_now));
    buyer.id = m_db.last_insert_id();
    // The new buyer takes the next index, and so one of the places that welcome_customers()
    // counts.
    m_buyers.push_back(std::move(buyer));
    return sell_on_credit(m_buyers.size() - 1, wholesale_order());
}

Result<void> History::pay_on_credit()
{
    if (m_debtors.empty())
        return {};
    // A reference to the list entry, so that it can be overwritten below when the debt is settled.
    std::size_t& debtor = m_dice.pick(m_debtors);
    Buyer& buyer = m_buyers[debtor];
    // An eighth of what is still owed, so the payments shrink: 84,000 brings 10,000, then 74,000
    // brings 9,000, until the floor of 2,000 takes over.
    const Cents amount = instalment(buyer.debt, buyer.debt);
    const std::string_view method = m_dice.chance(85) ? PaymentMethod::cash : PaymentMethod::transfer;
    buyer.debt -= amount;
    if (buyer.debt == 0) {
        // Fills the gap with the last entry instead of shifting the rest; the order of debtors
        // does not matter. `buyer` was bound earlier and still means the one who pays.
        debtor = m_debtors.back();
        m_debtors.pop_back();
    }
    TRY(move_money(MovementKind::credit_payment, method, amount, buyer.id));
    TRY(earn(buyer, amount, {}, "Abono de crédito"));
    return log(m_cashier, "abono_credito",
               fmt::format("Cliente {}: {} ({})", buyer.id, format_money(amount), method));
}

// -- layaways

Result<void> History::lay_away()
{
    constexpr std::size_t regular = 0;
    constexpr auto two_dozen = 24;
    constexpr std::int64_t two_months = 120; // shifts: in more she would have had thousands
    // Only the last 120 shifts count: with 1,000 in all, from number 880 on. The count covers
    // layaways still being paid, not those waiting to be fetched.
    const bool is_hers = m_shift_count - m_shift_number <= two_months && m_dice.chance(30) &&
                         std::ranges::count(m_layaways, regular, &Layaway::buyer) < two_dozen;
    const auto buyer = is_hers ? regular : static_cast<std::size_t>(m_dice.below(std::ssize(m_buyers)));
    Layaway layaway{.buyer = buyer, .items = choose_pieces()};
    layaway.total = total_of(layaway.items);
    // Doubling the whole turns the usual eighth into a quarter: 25,000 on 100,000. The second
    // argument still caps it at the real total.
    layaway.paid = instalment(2 * layaway.total, layaway.total);
    const Id customer = m_buyers[buyer].id;
    TRY(m_db.run("INSERT INTO layaways(customer_id,user_id,created_at,due_date,total) VALUES(?1,?2,?3,?4,?5)",
                 customer, m_cashier, m_now, to_stored_day(date_from_days(days_from_epoch(m_day) + 30)),
                 layaway.total));
    layaway.id = m_db.last_insert_id();
    // The price stored here is that of the whole line, quantity included.
    for (const SaleItem& item : layaway.items)
        TRY(m_db.run(
            "INSERT INTO layaway_items(layaway_id,category_id,description,qty,price) VALUES(?1,?2,?3,?4,?5)",
            layaway.id, item.category_id, item.description, item.qty, item.qty * item.price));
    // The pieces are set aside now; deliver() therefore leaves the stock alone, and
    // cancel_layaway() puts them back.
    move_stock(layaway.items, -1);
    TRY(move_money(MovementKind::layaway_payment, PaymentMethod::cash, layaway.paid, customer, layaway.id,
                   "Anticipo"));
    TRY(log(m_cashier, "apartado",
            fmt::format("Apartado {}: {}, anticipo {}", layaway.id, format_money(layaway.total),
                        format_money(layaway.paid))));
    if (m_dice.chance(10)) // never fetched, and nobody cancels it
        return {};
    (layaway.paid < layaway.total ? m_layaways : m_paid_up).push_back(std::move(layaway));
    return {};
}

Result<void> History::pay_layaway()
{
    if (m_layaways.empty())
        return {};
    // Older ones come first, as a rule.
    const std::int64_t count = std::ssize(m_layaways);
    // The lower of two draws leans towards the front: with ten layaways and even draws, the first
    // comes up 19 times in a hundred and the last once.
    const auto chosen = m_layaways.begin() + std::min(m_dice.below(count), m_dice.below(count));
    if (m_dice.below(250) == 0) {
        // Moved out first, because erasing destroys the element.
        const Layaway given_up = std::move(*chosen);
        m_layaways.erase(chosen);
        return cancel_layaway(given_up);
    }
    // Measured on the total, not on the rest, so the steps stay even: 100,000 with 25,000 paid
    // takes six payments of 12,000 and a last one of 3,000.
    const Cents amount = instalment(chosen->total, chosen->total - chosen->paid);
    chosen->paid += amount;
    TRY(move_money(MovementKind::layaway_payment, PaymentMethod::cash, amount, m_buyers[chosen->buyer].id,
                   chosen->id, "Abono"));
    TRY(log(m_cashier, "abono_apartado",
            fmt::format("Apartado {}: {} (efectivo)", chosen->id, format_money(amount))));
    if (chosen->paid == chosen->total) {
        m_paid_up.push_back(std::move(*chosen));
        // Erased rather than swapped with the last, to keep the oldest in front.
        m_layaways.erase(chosen);
    }
    return {};
}

Result<void> History::cancel_layaway(const Layaway& layaway)
{
    // All or nothing: if the drawer cannot cover what was paid, the layaway is still cancelled and
    // the pieces return, but no money goes out.
    const bool refund = layaway.paid <= expected_cash(m_drawer);
    TRY(m_db.run("UPDATE layaways SET status='cancelado', closed_at=?2 WHERE id=?1", layaway.id, m_now));
    move_stock(layaway.items, 1);
    if (refund)
        TRY(move_money(MovementKind::layaway_refund, PaymentMethod::cash, layaway.paid, m_buyers[layaway.buyer].id,
                       layaway.id, "Devolución por cancelación"));
    return log(admin, "cancelar_apartado",
               fmt::format("Apartado {}{}", layaway.id, refund ? " con devolución" : ""));
}

/// The pieces left the stock when they were laid away, and their money has come in.
Result<void> History::deliver(const Layaway& layaway)
{
    Buyer& buyer = m_buyers[layaway.buyer];
    TRY(m_db.run("UPDATE layaways SET status='liquidado', closed_at=?2 WHERE id=?1", layaway.id, m_now));
    // No payment columns and no movement of money: the deposit and instalments were entered when
    // they came in, and would count twice.
    TRY(m_db.run("INSERT INTO sales(shift_id,user_id,customer_id,created_at,kind,total,ref_id) "
                 "VALUES(?1,?2,?3,?4,'apartado',?5,?6)",
                 m_shift, m_cashier, buyer.id, m_now, layaway.total, layaway.id));
    const Id sale = m_db.last_insert_id();
    // Layaway payments earn nothing while they are being made; the whole total counts here, so one
    // that is cancelled brings no reward.
    TRY(earn(buyer, layaway.total, sale, "Apartado entregado"));
    TRY(write_items(sale, layaway.items));
    return log(m_cashier, "entrega_apartado", fmt::format("Apartado {} → ticket {}", layaway.id, sale));
}

// -- wallet

Result<void> History::write_wallet(Buyer& buyer, std::string_view kind, Cents amount, Cents base,
                                   std::optional<Id> sale, std::string_view note)
{
    // The sign is the caller's: negative when spent, zero for a purchase, positive for a reward.
    buyer.wallet += amount;
    return m_db.run("INSERT INTO wallet(customer_id,created_at,user_id,kind,amount,base,sale_id,note) "
                    "VALUES(?1,?2,?3,?4,?5,?6,?7,?8)",
                    buyer.id, m_now, m_cashier, kind, amount, base, sale, note);
}

Result<void> History::earn(Buyer& buyer, Cents paid, std::optional<Id> sale, std::string_view note)
{
    if (paid == 0)
        return {};
    TRY(write_wallet(buyer, WalletKind::purchase, 0, paid, sale, note));
    buyer.toward_reward += paid;
    // One reward per full step, with the rest carried over: 450,000 so far plus 600,000 gives two
    // rewards and leaves 50,000.
    for (; buyer.toward_reward >= wallet_step; buyer.toward_reward -= wallet_step)
        TRY(write_wallet(buyer, WalletKind::reward, wallet_reward, wallet_step, sale,
                         "Por cada $5,000.00 en compras"));
    return {};
}

} // namespace tendora
