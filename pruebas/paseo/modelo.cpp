/*
 * Carries out a shop's operations on plain in-memory records, so that a test can hold the real
 * store against them. An operation that can be refused makes its checks first and returns the
 * words of the first that fails; after that it writes records stamped with the shared now, turn
 * and day. The caller sets now, and open_turn must run before operations that read turn. Deleting
 * marks records with a bin entry, and restore clears the mark, renumbering where a number was
 * taken. Records point at one another, so they are appended to deques and not erased.
 */
#include "pruebas/paseo/modelo.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora::model {
namespace {

constexpr const char* closed = "El turno ya se cerró. Registra el dinero inicial para abrir uno nuevo.";
constexpr const char* not_active = "Ese apartado ya no está activo.";
constexpr const char* no_amount = "Escribe el monto del abono.";

// The action must be an infinitive phrase that fits after "para". The walk compares these words
// with the store's, so a change of wording has to be made on both sides.
Refusal may_not(std::string_view action)
{
    return fmt::format("No tienes permiso para {}. Pide autorización a administración.", action);
}

// The text is chosen at run time, hence fmt::runtime: its braces are not checked when compiling,
// and a malformed one throws. It needs one {} for the amount.
Refusal with_money(std::string_view text, Cents amount)
{
    return fmt::format(fmt::runtime(text), format_money(amount));
}

Refusal drawer_is_short(Cents amount)
{
    return with_money("No hay suficiente efectivo en caja para devolver {}.", amount);
}

bool has_discount(const Cart& cart)
{
    return cart.discount > 0 ||
           std::ranges::any_of(cart.items, [](const SaleItem& item) { return item.discount > 0; });
}

/// A layaway keeps only what each line comes to, and the first line bears the discount of the whole.
Cart as_delivered(Cart cart)
{
    // Needs at least one line in the cart. The cart is a copy, so the layaway itself keeps its
    // discounts.
    cart.items.front().discount += std::exchange(cart.discount, 0);
    for (SaleItem& item : cart.items) {
        const Cents amount = item.qty * item.price - std::exchange(item.discount, 0);
        // When the amount does not divide evenly, the line becomes one piece that bears the whole
        // amount. Three at 1,999 less 1,000 come to 4,997, which leaves 2 over, so the line turns
        // into 1 at 4,997 with "(3 pzas)". Two at 1,999 less 998 come to 3,000 and stay 2 at
        // 1,500.
        if (amount % item.qty != 0)
            item.description += fmt::format(" ({} pzas)", std::exchange(item.qty, 1));
        // Divides by the quantity as it now stands, which is 1 if the line was just folded
        // together.
        item.price = amount / item.qty;
    }
    return cart;
}

/// Oldest number first; one that is taken becomes the next free one.
template <class Records>
void bring_back(Records& records, Id entry, std::string_view subject, std::string& note)
{
    // The map sorts by number and holds one record for each, so a number must not occur twice
    // within an entry.
    std::map<Id, Record*> waiting;
    for (Record& record : records)
        if (record.bin == entry)
            waiting[record.number] = &record;
    for (const auto& [number, record] : waiting) {
        if (std::ranges::any_of(records,
                                [&](const Record& other) { return !other.bin && other.number == number; })) {
            // next_number looks at what is outside the bin. With 4, 5 and 6 in use and an old 4
            // and 5 coming back, the 4 becomes 7, and the 5 becomes 8 because the 7 already counts
            // by then.
            record->number = next_number(records);
            note += fmt::format("{}{} {} regresó con el número {}.", note.empty() ? "" : " ", subject, number,
                                record->number);
        }
        // Must stay inside the loop: the next record has to see this number as taken.
        record->bin = 0;
    }
}

// For records that keep whatever number they had: clients and wallet lines.
template <class Records>
void bring_back(Records& records, Id entry)
{
    for (Record& record : records)
        if (record.bin == entry)
            record.bin = 0;
}

} // namespace

// -- the day's work

void Books::open_turn(Cents opening)
{
    // The number is one above the highest outside the bin, so a deleted last turn gives its number
    // to the next. Growing a deque at its end leaves pointers to older turns valid.
    turn = &turns.emplace_back(Turn{{next_number(turns), now}, opening});
}

// Fills in what all tickets share; the caller gives the rest. The reference stays good while more
// tickets are appended, which lets callers link money and points to it.
Ticket& Books::write_ticket(Ticket ticket)
{
    ticket.number = next_number(tickets);
    ticket.made = now;
    ticket.turn = turn;
    ticket.day = day;
    return tickets.emplace_back(std::move(ticket));
}

// Drops a movement of zero, so callers can pass a method that was not used or a deposit that was
// not made without checking.
void Books::write_money(Money movement)
{
    movement.made = now;
    movement.turn = turn;
    if (movement.amount != 0)
        money.push_back(movement);
}

void Books::earn(Client& client, Cents spent, Ticket* ticket)
{
    if (spent <= 0 || !wallet_on)
        return;
    // Rewards follow from the progress before this line plus what is spent now. With 30,000 in
    // progress, spending 80,000 makes 110,000, which is 2 rewards at 50,000 each. Progress still
    // below zero after a cancellation gives none.
    const Cents progress = std::max<Cents>(0, wallet(client).progress + spent);
    points.push_back({.client = &client, .ticket = ticket, .spent = spent, .rewards = progress / reward_every});
}

// The order of the checks decides which words come back when several things are wrong, and those
// words are compared with the store's. Nothing is written until the last check has passed.
Refusal Books::sell(bool admin, const Purchase& purchase)
{
    const auto [cash, card, transfer] = purchase.paid;
    if (purchase.from_wallet > 0 && !purchase.client)
        return "El monedero solo se usa con un cliente registrado.";
    if (!admin && has_discount(purchase.cart))
        return may_not("dar descuentos");
    if (!turn->open)
        return closed;

    // Stays empty in a plain sale; in an exchange it holds what the customer keeps of the earlier
    // ticket.
    std::optional<Cart> kept;
    if (const Ticket* earlier = purchase.earlier) {
        if (!admin && !purchase.approved)
            return may_not("cancelar ventas o hacer cambios");
        if (earlier->kind != "contado" || earlier->cancelled)
            return "Solo se hacen cambios de ventas de contado vigentes.";
        if (purchase.returned.empty())
            return "Elige las prendas que se van a cambiar.";
        kept = after_return(earlier->cart, purchase.returned);
        if (!kept)
            return "No puedes regresar más piezas de las que se vendieron.";
    }
    // The credit is what the returned pieces were worth. If a ticket of 10,000 keeps 6,000, the
    // credit is 4,000; a new cart of 9,000 with 1,000 from the wallet then leaves a rest of 4,000.
    const Cents credit = kept ? total_of(purchase.earlier->cart) - total_of(*kept) : 0;
    const Cents rest = total_of(purchase.cart) - credit - purchase.from_wallet;
    // Comes before the check of rest, which would be negative here too and would blame the wallet.
    if (total_of(purchase.cart) < credit)
        return with_money("En un cambio no se devuelve dinero: agrega prendas por al menos {}.", credit);
    if (rest < 0)
        return "Lo pagado con monedero no puede ser mayor al total.";
    // Card and transfer must fit into the rest. Cash may exceed it, since cash can be given back
    // as change.
    if (card + transfer > rest)
        return "Lo cobrado con tarjeta o transferencia no puede ser mayor al total.";
    if (cash + card + transfer < rest)
        return with_money("Falta dinero: {}.", rest - cash - card - transfer);
    if (purchase.from_wallet > 0 && purchase.from_wallet > wallet(*purchase.client).balance)
        return with_money("El monedero solo tiene {}.", wallet(*purchase.client).balance);

    // The earlier ticket shrinks to what was kept, so cancelling it later cannot refund the
    // returned pieces as well.
    if (kept)
        purchase.earlier->cart = *kept;
    // Cash is noted without the change: for a rest of 4,000 with 1,500 by card and 5,000 handed
    // over, 2,500 is written. An exchange credit is not money and makes no movement.
    Ticket& ticket = write_ticket({.client = purchase.client,
                                   .kind = "contado",
                                   .cart = purchase.cart,
                                   .paid = {rest - card - transfer, card, transfer},
                                   .from_wallet = purchase.from_wallet,
                                   .from_exchange = credit});
    for (const Method method : {Cash, Card, Transfer})
        write_money({.method = method, .amount = ticket.paid[method], .ticket = &ticket});
    if (ticket.client) {
        points.push_back({.client = ticket.client, .ticket = &ticket, .amount = -ticket.from_wallet});
        // Earns on the rest alone, so what came from the wallet or from returned pieces does not
        // count toward rewards again.
        earn(*ticket.client, rest, &ticket);
    }
    return {};
}

Refusal Books::sell_on_credit(bool admin, Client& client, const Cart& cart, Cents first, Method method, bool insist)
{
    if (!admin && has_discount(cart))
        return may_not("dar descuentos");
    if (first > total_of(cart))
        return "El pago inicial no puede ser mayor al total.";
    if (!turn->open)
        return closed;
    // A limit of 0 means none. With a limit of 150,000, a debt of 120,000 and a cart of 50,000
    // with 10,000 paid at once, the debt would be 160,000 and is refused unless an administrator
    // insists.
    if (client.limit > 0 && debt(client) + total_of(cart) - first > client.limit) {
        if (!insist)
            return with_money("La compra pasa el límite de crédito ({}).", client.limit);
        if (!admin)
            return may_not("pasar o cambiar el límite de crédito");
    }
    Ticket& ticket = write_ticket({.client = &client, .kind = "credito", .cart = cart});
    ticket.paid[method] = first;
    // The first payment belongs both to the ticket, so that it is struck out with it, and to the
    // client's debt. The remainder earns points later, through pay_debt.
    write_money({.reason = Reason::Debt, .method = method, .amount = first, .ticket = &ticket, .debtor = &client});
    earn(client, first, &ticket);
    return {};
}

Refusal Books::cancel(bool admin, Ticket& ticket)
{
    if (!admin)
        return may_not("cancelar ventas o hacer cambios");
    if (!turn->open)
        return closed;
    if (ticket.kind != "contado")
        return "Solo se cancelan ventas de contado. Los créditos y apartados se ajustan en su pantalla.";
    if (ticket.cancelled)
        return "Ese ticket ya estaba cancelado.";
    if (ticket.day != day)
        return "Solo se pueden cancelar o cambiar tickets del mismo día.";

    // No more than the ticket is still worth goes back: the wallet is served first, the cash last.
    Cents worth = total_of(ticket.cart);
    // Takes from what is left of worth, so the order of the calls matters. A ticket paid with
    // 2,000 from the wallet, 5,000 by card and 3,000 in cash, but worth 6,000 after an exchange,
    // gives back 2,000, 4,000 and 0.
    const auto refund = [&](Cents paid) {
        const Cents part = std::min(paid, worth);
        worth -= part;
        return part;
    };
    const Cents to_wallet = refund(ticket.from_wallet);
    std::array<Cents, 3> back{};
    for (const Method method : {Card, Transfer, Cash})
        back[method] = refund(ticket.paid[method]);
    // The first condition lets a cancellation without cash pass even when the drawer stands below
    // zero.
    if (back[Cash] > 0 && back[Cash] > drawer())
        return drawer_is_short(back[Cash]);

    ticket.cancelled = now;
    // The money goes out of the turn that is open now. ticket.paid stays as it was, which is why
    // settle passes over cancellations.
    for (const Method method : {Cash, Card, Transfer})
        write_money({.reason = Reason::Cancellation, .method = method, .amount = -back[method], .ticket = &ticket});
    if (ticket.client)
        give_points_back(ticket, to_wallet, total_of(ticket.cart) - to_wallet);
    return {};
}

/// Money that an exchange left in the shop goes on counting.
void Books::give_points_back(Ticket& ticket, Cents refund, Cents worth)
{
    Cents spent = 0;
    for (const Points& line : points)
        if (line.ticket == &ticket)
            spent += line.spent;
    // The ticket neither earned nor used anything, so the wallet gets no line.
    if (spent == 0 && ticket.from_wallet == 0)
        return;
    // Takes back no more than was earned. If the ticket earned on 10,000 and is now worth 6,000,
    // then 6,000 is taken off and 4,000 goes on counting.
    spent = std::min(spent, worth);
    Points& line =
        points.emplace_back(Points{.client = ticket.client, .ticket = &ticket, .amount = refund, .spent = -spent});
    // The line is already among the points, so wallet() sees each reward as it is taken back, and
    // the loop ends when progress is no longer negative or no rewards are left.
    while (wallet(*ticket.client).progress < 0 && wallet(*ticket.client).rewards > 0)
        --line.rewards;
}

Refusal Books::pay_debt(Client& client, Cents amount, Method method)
{
    if (amount < 1)
        return no_amount;
    if (!turn->open)
        return closed;
    if (amount > debt(client))
        return with_money("El abono es mayor que el saldo ({}).", debt(client));
    write_money({.reason = Reason::Debt, .method = method, .amount = amount, .debtor = &client});
    // Earned without a ticket, so cancelling or deleting a ticket does not touch these points.
    earn(client, amount, nullptr);
    return {};
}

Refusal Books::lay_away(bool admin, Client& client, const Cart& cart, Cents deposit, Method method)
{
    if (!admin && has_discount(cart))
        return may_not("dar descuentos");
    if (deposit > total_of(cart))
        return "El anticipo no puede ser mayor al total.";
    if (!turn->open)
        return closed;
    // A deposit of zero is allowed and leaves no movement. Points wait until delivery.
    Hold& hold = holds.emplace_back(Hold{{next_number(holds), now}, turn, &client, cart});
    write_money({.reason = Reason::Layaway, .method = method, .amount = deposit, .hold = &hold});
    return {};
}

Refusal Books::pay_hold(Hold& hold, Cents amount, Method method)
{
    if (amount < 1)
        return no_amount;
    if (!turn->open)
        return closed;
    if (hold.status != "activo")
        return not_active;
    if (const Cents remaining = total_of(hold.cart) - paid(hold); amount > remaining)
        return with_money("El abono es mayor a lo que resta ({}).", remaining);
    write_money({.reason = Reason::Layaway, .method = method, .amount = amount, .hold = &hold});
    return {};
}

Refusal Books::deliver(Hold& hold)
{
    if (!turn->open)
        return closed;
    if (hold.status != "activo")
        return not_active;
    if (const Cents remaining = total_of(hold.cart) - paid(hold); remaining > 0)
        return with_money("Todavía resta {}.", remaining);
    hold.status = "liquidado";
    hold.closed = now;
    // The ticket has nothing in paid, because the money was written for the hold as it came in.
    // The link to the hold lets later deletions take both together.
    Ticket& ticket =
        write_ticket({.client = hold.client, .kind = "apartado", .cart = as_delivered(hold.cart), .hold = &hold});
    earn(*hold.client, total_of(hold.cart), &ticket);
    return {};
}

Refusal Books::cancel_hold(bool admin, Hold& hold, bool refund)
{
    if (!admin)
        return may_not("cancelar apartados");
    if (!turn->open)
        return closed;
    if (hold.status != "activo")
        return not_active;
    // Without a refund the shop keeps the money and the zero movement is dropped. With one,
    // everything paid goes back in cash, whichever way it came in, so the drawer must hold it all.
    const Cents back = refund ? paid(hold) : 0;
    if (back > 0 && back > drawer())
        return drawer_is_short(back);
    hold.status = "cancelado";
    hold.closed = now;
    write_money({.reason = Reason::LayawayRefund, .amount = -back, .hold = &hold});
    return {};
}

// A positive amount goes into the drawer and a negative one comes out. Zero is accepted but writes
// nothing.
Refusal Books::move_cash(Cents amount)
{
    if (!turn->open)
        return closed;
    if (amount < 0 && -amount > drawer())
        return with_money("En caja solo debe haber {}.", drawer());
    write_money({.reason = amount < 0 ? Reason::Withdrawal : Reason::Deposit, .amount = amount});
    return {};
}

/// What lies in the bin passes on too.
Refusal Books::merge(bool admin, Client& kept, Client& other)
{
    if (!admin)
        return may_not("cambiar la configuración");
    if (&kept == &other)
        return "Elige dos clientes distintos.";
    const auto pass_on = [&](auto& records, auto owner) {
        for (auto& record : records)
            if (record.*owner == &other)
                record.*owner = &kept;
    };
    pass_on(tickets, &Ticket::client);
    pass_on(holds, &Hold::client);
    pass_on(money, &Money::debtor);
    pass_on(points, &Points::client);
    // Moved rather than copied, so that the old debt is not counted for both clients.
    kept.old_debt += std::exchange(other.old_debt, 0);
    kept.limit = std::max(kept.limit, other.limit);
    other.merged_away = true;
    return {};
}

// -- the recycle bin

Id Books::new_entry()
{
    // The entry's number is its place in deletions, counted from 1. That list does not shrink on
    // restore, so numbers are not used again and a higher one means a later deletion.
    deletions.push_back(now);
    return bin.emplace_back(std::ssize(deletions));
}

void Books::strike(Ticket& ticket, Id entry)
{
    ticket.bin = entry;
    // Money deleted earlier on its own keeps its own entry and does not come back with the ticket.
    for (Money& movement : money)
        if (movement.ticket == &ticket && !movement.bin)
            movement.bin = entry;
    for (Points& line : points)
        if (line.ticket == &ticket)
            line.bin = entry;
}

void Books::strike(Hold& hold, Id entry)
{
    hold.bin = entry;
    for (Money& movement : money)
        if (movement.hold == &hold && !movement.bin)
            movement.bin = entry;
    for (Ticket& ticket : tickets)
        if (ticket.hold == &hold)
            strike(ticket, entry);
}

Refusal Books::remove(bool admin, Client& client)
{
    if (!admin && debt(client) != 0)
        return "No se puede borrar: tiene saldo pendiente. Solo administración puede borrarlo.";
    // Marks the client alone; tickets, layaways and money still point to it.
    client.bin = new_entry();
    return {};
}

Refusal Books::remove(bool admin, Turn& removed)
{
    if (!admin)
        return may_not("cambiar la configuración");
    if (removed.open)
        return "Ese turno sigue abierto; primero haz su corte.";
    // One entry for the whole turn, so that a single restore brings all of it back.
    const Id entry = removed.bin = new_entry();
    // Layaways go first and take their money and tickets with them, also those of other turns. The
    // later loops skip what is already marked.
    for (Hold& hold : holds)
        if (hold.turn == &removed && !hold.bin)
            strike(hold, entry);
    // A delivered layaway goes whole, even when it was begun in another turn.
    for (Ticket& ticket : tickets)
        if (ticket.turn == &removed && !ticket.bin)
            ticket.hold ? strike(*ticket.hold, entry) : strike(ticket, entry);
    // What remains is money tied to no struck ticket or layaway, such as payments of debts and
    // cash put in or taken out.
    for (Money& movement : money)
        if (movement.turn == &removed && !movement.bin)
            movement.bin = entry;
    return {};
}

Refusal Books::remove(bool admin, Hold& hold)
{
    if (!admin)
        return may_not("cambiar la configuración");
    strike(hold, new_entry());
    return {};
}

Refusal Books::remove(bool admin, Ticket& ticket)
{
    if (!admin)
        return may_not("cambiar la configuración");
    ticket.hold ? strike(*ticket.hold, new_entry()) : strike(ticket, new_entry());
    return {};
}

Refusal Books::remove(bool admin, Money& movement)
{
    if (!admin)
        return may_not("cambiar la configuración");
    movement.bin = new_entry();
    // After the mark, so that the sum leaves this movement out.
    settle(movement.ticket);
    return {};
}

void Books::settle(Ticket* ticket)
{
    if (!ticket)
        return;
    ticket->paid = {};
    for (const Money& movement : money)
        if (movement.ticket == ticket && !movement.bin && movement.reason != Reason::Cancellation)
            ticket->paid[movement.method] += movement.amount;
}

bool Books::waits_for_another(Id entry) const
{
    const auto is_elsewhere = [&](const Record* record) { return record && record->bin && record->bin != entry; };
    // Compares the order of deletion. A ticket in entry 3 waits for a client deleted in entry 5,
    // but a ticket in entry 5 does not wait for a client deleted in entry 3. A client outside the
    // bin has 0 and holds nothing up.
    const auto left_since = [&](const Client* client) { return client && client->bin > entry; };
    const auto ticket_waits = [&](const Ticket& ticket) {
        return ticket.bin == entry && (is_elsewhere(ticket.turn) || left_since(ticket.client));
    };
    const auto hold_waits = [&](const Hold& hold) { return hold.bin == entry && left_since(hold.client); };
    const auto money_waits = [&](const Money& movement) {
        return movement.bin == entry &&
               (is_elsewhere(movement.turn) || is_elsewhere(movement.ticket) || is_elsewhere(movement.hold) ||
                left_since(movement.debtor) || (movement.hold && left_since(movement.hold->client)));
    };
    return std::ranges::any_of(tickets, ticket_waits) || std::ranges::any_of(holds, hold_waits) ||
           std::ranges::any_of(money, money_waits);
}

Refusal Books::restore(Id entry, std::string& note)
{
    // Just the beginning of the sentence: the walk compares as many characters as the refusal has.
    if (waits_for_another(entry))
        return "Primero restaura «";
    // The notes are appended in this order, and the walk compares the whole text.
    bring_back(turns, entry, "El turno", note);
    bring_back(holds, entry, "El apartado", note);
    bring_back(tickets, entry, "El ticket", note);
    bring_back(clients, entry);
    for (Money& movement : money)
        if (movement.bin == entry) {
            movement.bin = movement.number = 0; // it may have another number now, and nobody is told
            // Needs the mark cleared first, or the movement would be missing from what the ticket
            // was paid.
            settle(movement.ticket);
        }
    bring_back(points, entry);
    std::erase(bin, entry);
    return {};
}

} // namespace tendora::model
