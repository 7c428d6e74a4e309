/*
 * Works out, from plain records in memory and without asking the database, what screens and
 * reports ought to say. A Ledger picks the records of a period or a shift into an Extract, which
 * points at them and adds them up anew at each question. What lies in the bin is left out while
 * picking; cancelled tickets come along, and each sum decides about them. Amounts are in centavos.
 * The helpers before that put records into the words of the screen, by which the tests find their
 * rows.
 */
#include "pruebas/mes/libro.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace tendora::model {
namespace {

// The test is applied to tickets and movements alike, so it may use just what both have. The
// extract points into the books and looks at the bin just here: one made before a deletion still
// counts the deleted record, so make a new one after each change.
Extract extract_where(const Books& books, auto&& belongs)
{
    Extract found;
    for (const Ticket& ticket : books.tickets)
        if (!ticket.bin && belongs(ticket))
            found.tickets.push_back(&ticket);
    for (const Money& movement : books.money)
        if (!movement.bin && belongs(movement))
            found.money.push_back(&movement);
    return found;
}

/// Pieces without a category get one for each name and price.
std::pair<std::string, Cents> category_of(const SaleItem& item)
{
    // Ids count from 1. The price is left at 0 so that all pieces of a category fall together,
    // whatever each was sold for. Without a category, "Falda" at 100.00 and at 120.00 become two
    // groups of the same name, while a mere "Prenda" gets the price into its name.
    if (item.category_id)
        return {std::string(garments[*item.category_id - 1].name), 0};
    return {item.description == "Prenda" ? "Prenda " + format_money_short(item.price) : item.description,
            item.price};
}

} // namespace

// 7 and 8 have no common divisor, so the first two names make 56 pairs before the third moves on:
// number 60 is Zoila Núñez Peña. Names come round again after 448 customers.
std::string name_of(const Client& client)
{
    constexpr std::array first{"Marta", "Lucía", "Inés", "Carmen", "Zoila", "Olga", "Begoña"};
    constexpr std::array last{"Ríos", "Peña", "Duarte", "Ochoa", "Núñez", "Terrazas", "Quiroz", "Ibarra"};
    return fmt::format("{} {} {}", first[client.number % first.size()], last[client.number % last.size()],
                       last[client.number / (first.size() * last.size()) % last.size()]);
}

// Padded to four digits, so customer 7 has 6145550007. Up to 9999 it has ten digits and belongs to
// one customer, on which open_customer relies.
std::string phone_of(const Client& client)
{
    return fmt::format("614555{:04}", client.number);
}

// The mark holds the number of the entry in the bin, and 0 means that it isn't there.
bool is_listed(const Client& client)
{
    return !client.bin && !client.merged_away;
}

std::string shown(const DateTime& moment)
{
    return timestamp_to_display(to_stored_timestamp(moment));
}

std::string_view kind_label(const Ticket& ticket)
{
    return ticket.kind == "contado" ? "Venta" : ticket.kind == "credito" ? "Crédito" : "Apartado entregado";
}

std::string_view reason_label(const Money& movement)
{
    // The value of the reason is the place in this list, so the order must be that of the
    // enumeration. A new reason needs its label here, and some_recent_movement counts the seven as
    // well.
    constexpr std::array labels{"Venta de contado",
                                "Cancelación de venta",
                                "Abono a crédito",
                                "Abono a apartado",
                                "Devolución de apartado",
                                "Retiro de efectivo",
                                "Otro"};
    return labels[std::to_underlying(movement.reason)];
}

// -- an extract

Cents Extract::moved(Reason reason, Method pocket) const
{
    // Adds sizes without signs, so a withdrawal of 300.00 counts as 300.00. Which way it goes is
    // for the caller, who adds or subtracts by reason.
    Cents sum = 0;
    for (const Money* movement : money)
        if (movement->reason == reason && movement->pocket() == pocket)
            sum += std::abs(movement->amount);
    return sum;
}

Tally Extract::moved_in_all(Reason reason) const
{
    Tally tally;
    for (const Money* movement : money)
        if (movement->reason == reason)
            tally.add(std::abs(movement->amount));
    return tally;
}

Cents Extract::came_in(Method pocket) const
{
    return moved(Reason::Sale, pocket) + moved(Reason::Debt, pocket) + moved(Reason::Layaway, pocket);
}

Cents Extract::taken(Method pocket) const
{
    // Refunds of layaways aren't taken off here; cash_gained does that.
    return came_in(pocket) - moved(Reason::Cancellation, pocket);
}

Cents Extract::cash_gained() const
{
    // With 900.00 taken in cash, 100.00 put in, 300.00 withdrawn and 50.00 given back on layaways,
    // it is 650.00. What the drawer held at the start isn't in it.
    return taken(Cash) + moved(Reason::Deposit) - moved(Reason::Withdrawal) - moved(Reason::LayawayRefund);
}

Tally Extract::sold(std::string_view kind) const
{
    // An empty kind stands for all of them.
    Tally tally;
    for (const Ticket* ticket : tickets)
        if (!ticket->cancelled && (kind.empty() || ticket->kind == kind))
            tally.add(total_of(ticket->cart));
    return tally;
}

Tally Extract::cancelled() const
{
    Tally tally;
    for (const Ticket* ticket : tickets)
        if (ticket->cancelled)
            tally.add(total_of(ticket->cart));
    return tally;
}

Cents Extract::discounts() const
{
    // The full price of all pieces less what was really charged: two at 150.00 sold for 280.00
    // give 20.00. Cancelled tickets must be left out here because sold() leaves them out too, or
    // their whole price would look like a discount.
    Cents gross = 0;
    for (const Ticket* ticket : tickets)
        for (const SaleItem& item : ticket->cart.items)
            gross += ticket->cancelled ? 0 : item.qty * item.price;
    return gross - sold().total;
}

std::map<std::string, Tally> Extract::sold_by(const std::function<std::string(const Ticket&)>& key) const
{
    std::map<std::string, Tally> tallies;
    for (const Ticket* ticket : tickets)
        if (!ticket->cancelled)
            tallies[key(*ticket)].add(total_of(ticket->cart));
    return tallies;
}

std::vector<std::pair<std::string, Tally>> Extract::sold_by_category() const
{
    // The price is part of the key but not of the row, so two rows may bear the same name.
    std::map<std::pair<std::string, Cents>, Tally> tallies;
    for (const Ticket* ticket : tickets)
        for (const SaleItem& item : ticket->cart.items)
            if (!ticket->cancelled)
                tallies[category_of(item)].add(item.qty * item.price - item.discount, item.qty);
    std::vector<std::pair<std::string, Tally>> rows;
    for (const auto& [category, tally] : tallies)
        rows.emplace_back(category.first, tally);
    // The greatest total comes first. Equal ones keep the order of the map, by name and then by
    // price, so the result is the same each time.
    std::ranges::stable_sort(rows, std::greater(), [](const auto& row) { return row.second.total; });
    return rows;
}

// -- the whole book

Extract Ledger::extract(const Period& period) const
{
    return extract_where(*this, [&](const Record& record) { return period.holds(record.made); });
}

Extract Ledger::extract(const Turn& shift, std::string_view cashier) const
{
    // Shifts are compared by address, so it has to be the one in the book and not a copy. Without
    // a name, all cashiers count.
    return extract_where(*this, [&](const auto& record) {
        return record.turn == &shift && (cashier.empty() || record.made.by == cashier);
    });
}

Tally Ledger::cancelled_by(std::string_view user, const Period& period) const
{
    // What counts is who cancelled and when, not the sale: a ticket sold yesterday and cancelled
    // today belongs to today. An extract goes by the time of the sale, so this looks through all
    // the tickets.
    Tally tally;
    for (const Ticket& ticket : tickets)
        if (!ticket.bin && ticket.cancelled && ticket.cancelled->by == user && period.holds(*ticket.cancelled))
            tally.add(total_of(ticket.cart));
    return tally;
}

Tally Ledger::bales_bought(const Period& period) const
{
    Tally tally;
    for (const Bale& bale : bales)
        if (!bale.bin && period.holds(bale.made))
            tally.add(bale.price);
    return tally;
}

Cents Ledger::wages_paid(const Period& period) const
{
    Cents sum = 0;
    for (const Pay& wage : wages)
        sum += period.holds(wage.made) ? wage.amount : 0;
    return sum;
}

Cents Ledger::overtime_of_the_week() const
{
    // The week begins on Saturday, and moving by two days makes that a Monday. Friday 6 March 2026
    // becomes Sunday the 8th, whose Monday is the 2nd, and two days back is Saturday 28 February.
    // Saturday the 7th leads to itself.
    const Date saturday = add_days(monday_of(add_days(now.at.date, 2)), -2);
    Cents sum = 0;
    for (const Pay& extra : overtime)
        sum += extra.made.at.date >= saturday ? extra.amount : 0;
    return sum;
}

Cents Ledger::owed_on_credit() const
{
    Cents sum = 0;
    // A customer who has paid too much counts as 0, so that it doesn't lessen what the others owe:
    // 300.00 and -50.00 make 300.00.
    for (const Client& client : clients)
        sum += is_listed(client) ? std::max<Cents>(0, debt(client)) : 0;
    return sum;
}

Cents Ledger::owed_on_layaways() const
{
    Cents sum = 0;
    for (const Hold& hold : holds)
        if (!hold.bin && hold.status == "activo")
            sum += total_of(hold.cart) - paid(hold); // below 0 where a correction raised a payment
    return sum;
}

Refusal Ledger::bring_back(Id entry, std::string& note)
{
    // Bales are marked by delete_bale itself, so their mark is taken off here. The entry then goes
    // to restore in any case, which has the last word on whether it is refused.
    for (Bale& bale : bales)
        if (bale.bin == entry)
            bale.bin = 0;
    return restore(entry, note);
}

} // namespace tendora::model
