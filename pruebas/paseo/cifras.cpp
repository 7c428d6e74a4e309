/// What the model's records add up to.
#include "pruebas/paseo/modelo.h"

#include <algorithm>

namespace tendora::model {
namespace {

// Sorts by the first column, then the next, so the rows no longer depend on the order of the
// records.
Table in_order(Table table)
{
    std::ranges::sort(table);
    return table;
}

} // namespace

// In cents: two pieces at 3000 with 200 off the line and 500 off the cart give -500 + 6000 - 200 =
// 5300.
Cents total_of(const Cart& cart)
{
    Cents total = -cart.discount;
    for (const SaleItem& item : cart.items)
        total += item.qty * item.price - item.discount;
    return total;
}

// Gives what is left of the cart, with both discounts shrunk in proportion and rounded down, or
// nothing when more comes back than was sold. Three pieces at 1000, with 100 off the line and 200
// off the cart, less one piece: the line keeps 100 * 2 / 3 = 66, the goods fall from 2900 to 1934,
// and the cart keeps 200 * 1934 / 2900 = 133.
std::optional<Cart> after_return(Cart cart, const std::vector<ReturnedPiece>& returned)
{
    const Cents before = total_of(cart) + cart.discount;
    for (const auto& [line, qty] : returned) {
        SaleItem& item = cart.items.at(line);
        if (qty > item.qty)
            return std::nullopt;
        item.discount = item.discount * (item.qty - qty) / item.qty;
        item.qty -= qty;
    }
    // Only after the loop, as `returned` names lines by their place in the original cart.
    std::erase_if(cart.items, [](const SaleItem& item) { return item.qty == 0; });
    // `total_of` still subtracts the old discount here, so adding it back gives the goods alone.
    // Goods worth nothing would mean dividing by zero.
    cart.discount = before < 1 ? 0 : cart.discount * (total_of(cart) + cart.discount) / before;
    return cart;
}

Cents Books::debt(const Client& client) const
{
    Cents owed = client.old_debt;
    for (const Ticket& ticket : tickets)
        if (ticket.client == &client && !ticket.bin && ticket.kind == "credito")
            owed += total_of(ticket.cart);
    for (const Money& movement : money)
        if (movement.debtor == &client && !movement.bin)
            owed -= movement.amount;
    return owed;
}

// Replays the client's account in order of time and remembers the last moment at which nothing was
// owed; the first purchase after that is the answer. With a purchase of 100 on day 2, a payment of
// 100 on day 3 and a purchase of 50 on day 4, the debt was last settled on day 3, so it dates from
// day 4.
DateTime Books::owes_since(const Client& client) const
{
    // The flag in the key is true for payments and sorts after false. Changes with the same key
    // are added up, so the old debt and a purchase at that moment become one.
    std::map<std::pair<DateTime, bool>, Cents> changes{{{client.made.at, false}, client.old_debt}};
    std::vector<DateTime> purchases;
    for (const Ticket& ticket : tickets)
        if (ticket.client == &client && !ticket.bin && ticket.kind == "credito") {
            changes[{ticket.made.at, false}] += total_of(ticket.cart);
            purchases.push_back(ticket.made.at);
        }
    for (const Money& movement : money) // at the same moment, the purchase came first
        if (movement.debtor == &client && !movement.bin)
            changes[{movement.made.at, true}] -= movement.amount;

    std::ranges::sort(purchases);
    DateTime settled;
    Cents owed = 0;
    for (const auto& [moment, change] : changes)
        if (owed += change; owed <= 0)
            settled = moment.first;
    // Strictly after `settled`: a purchase paid off at its own moment does not count. With none
    // later it falls back on the first purchase, or on an empty date if there was none.
    const auto since = std::ranges::upper_bound(purchases, settled);
    return since != purchases.end() ? *since : purchases.empty() ? DateTime{} : purchases.front();
}

Wallet Books::wallet(const Client& client) const
{
    Wallet sum;
    for (const Points& line : points)
        if (line.client == &client && !line.bin) {
            sum.balance += line.amount + line.rewards * reward;
            // Each reward uses up `reward_every` of what was spent and puts `reward` into the
            // balance; the rest carries on towards the next.
            sum.progress += line.spent - line.rewards * reward_every;
            sum.rewards += line.rewards;
        }
    return sum;
}

Cents Books::paid(const Hold& hold) const
{
    Cents sum = 0;
    // Counts only money that came in; a negative movement for the same layaway does not lower what
    // was paid.
    for (const Money& movement : money)
        if (movement.hold == &hold && !movement.bin && movement.amount > 0)
            sum += movement.amount;
    return sum;
}

// Needs a current turn, whose opening cash is the starting point. Cards and transfers never touch
// the drawer.
Cents Books::drawer() const
{
    Cents sum = turn->opening;
    for (const Money& movement : money)
        if (movement.turn == turn && !movement.bin && movement.pocket() == Cash)
            sum += movement.amount;
    return sum;
}

/// A delivered layaway's pieces are gone for good, even when its record is deleted.
Table Books::stock_table() const
{
    Table table;
    // Ids run from 1 without gaps, so a category's row is its id less one, which `take` relies on.
    for (Id category = 1; category <= category_count; ++category)
        table.push_back({category, first_stock + stock_added[category - 1]});
    const auto take = [&](const Cart& cart) {
        for (const SaleItem& item : cart.items)
            if (item.category_id)
                table[*item.category_id - 1][1] -= item.qty;
    };
    // A ticket that belongs to a layaway is passed over, because the layaway itself takes the
    // pieces below; counting both would take them twice.
    for (const Ticket& ticket : tickets)
        if (!ticket.bin && !ticket.cancelled && !ticket.hold)
            take(ticket.cart);
    for (const Hold& hold : holds)
        if (hold.status == "liquidado" || (hold.status == "activo" && !hold.bin))
            take(hold.cart);
    return table;
}

Table Books::client_table() const
{
    Table table;
    for (const Client& client : clients) {
        const Wallet held = wallet(client);
        table.push_back({client.number, debt(client), held.balance, held.progress});
    }
    return table;
}

Table Books::turn_table() const
{
    std::map<const Turn*, std::array<Cents, 3>> sums;
    for (const Money& movement : money)
        if (!movement.bin)
            sums[movement.turn][movement.pocket()] += movement.amount;
    Table table;
    // Looking up a turn without movements creates zeros for it, so it still gets a row with its
    // opening cash.
    for (const Turn& each : turns)
        if (const auto& sum = sums[&each]; !each.bin)
            table.push_back({each.number, each.opening + sum[Cash], sum[Card], sum[Transfer]});
    return in_order(table);
}

Table Books::ticket_table() const
{
    Table table;
    // Cancelled tickets stay in the table with their total, marked by a 1 in the last column.
    for (const Ticket& ticket : tickets)
        if (!ticket.bin)
            table.push_back(
                {ticket.number, ticket.turn->number, total_of(ticket.cart), ticket.cancelled.has_value()});
    return in_order(table);
}

Table Books::hold_table() const
{
    Table table;
    for (const Hold& hold : holds)
        if (!hold.bin)
            table.push_back({hold.number, total_of(hold.cart), paid(hold), hold.status == "activo"});
    return in_order(table);
}

} // namespace tendora::model
