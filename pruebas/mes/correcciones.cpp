/// What is taken back or put right.
#include "pruebas/mes/mes.h"

namespace tendora::model {
namespace {

template <Where where>
bool cancel_ticket(Month& month)
{
    Ledger& book = month.book;
    // The cash has to go back out of the drawer. With 300.00 in it, a ticket with 350.00 paid in
    // cash is passed over, while one paid wholly by other means counts 0 here and fits.
    Ticket* const ticket = month.some(book.tickets, [&](const Ticket& one) {
        return one.kind == "contado" && !one.cancelled && one.day == book.day && one.paid[Cash] <= book.drawer();
    });
    if (!ticket || book.drawer() < 0)
        return false;
    if (where == OnThePhone) {
        // The last word is the state in which the phone saw the ticket, in the place where other
        // actions send a fingerprint.
        month.phone.act("cancelar_ticket", ticket->number, "pagado");
    } else {
        open_ticket(month, *ticket);
        // With leave given, the cancellation is the owner's and no longer the cashier's. It must
        // be set before book.cancel below, which puts it down.
        if (get_leave_to_cancel(month))
            book.now.by = owner;
        month.till.click("Cancelar venta");
        month.till.fill("Motivo", "No le quedó");
        month.till.click("Sí, cancelar");
        month.till.expect({fmt::format("Ticket {} cancelado.", ticket->number)});
        month.till.go_to("Cobrar"); // which ends the leave
    }
    EXPECT_EQ(book.cancel(true, *ticket), "");
    return true;
}

// The program goes first and the book follows, because open_layaway and the fingerprint both need
// the layaway as it was.
template <Where where>
bool cancel_layaway(Month& month)
{
    Hold* const hold = month.some(month.book.holds, [](const Hold& one) { return one.status == "activo"; });
    if (!hold)
        return false;
    // Read before the cancelling changes it. Money is given back just when something was paid and
    // the drawer can bear it: with 200.00 paid and 150.00 in the drawer, the layaway is cancelled
    // without a refund.
    const Cents paid = month.book.paid(*hold);
    const bool refund = month.dice.chance(70) && paid > 0 && paid <= month.book.drawer();
    if (where == OnThePhone) {
        month.phone.act("cancelar_apartado", hold->number, layaway_fingerprint(month, *hold),
                        {{"devolver", refund}});
    } else {
        open_layaway(month, *hold);
        month.till.click("Cancelar apartado");
        if (refund)
            month.till.click(fmt::format("Devolver {} en efectivo al cliente", pesos(paid)));
        month.till.click("Sí, cancelar");
    }
    EXPECT_EQ(month.book.cancel_hold(true, *hold, refund), "");
    return true;
}

/// Of the open shift or of one that has had its cut.
bool change_movement(Month& month)
{
    Money* const movement = some_recent_movement(month);
    if (!movement)
        return false;
    Desk& till = month.till;
    // The row is looked for with the old amount and method, so this has to come before the book's
    // movement is changed.
    till.click_in_row(cells_of(*movement), "Editar");
    // From one centavo up to a quarter more than before: an old amount of 200.00 gives 1 to 25000
    // centavos. So it may end below or above what is owed.
    const Cents amount = 1 + month.dice.below(std::abs(movement->amount) * 5 / 4);
    // The sign stays, since the reason settles which way the money goes, and the form takes the
    // amount without it.
    movement->amount = movement->amount < 0 ? -amount : amount;
    movement->method = month.some_method();
    // What follows for the ticket is worked out anew, so both amount and method must be in place
    // by now.
    month.book.settle(movement->ticket);
    till.fill("Cantidad", amount);
    till.click(method_labels[movement->method]);
    till.click("Guardar cambio");
    confirm_correction(till);
    return true;
}

template <Where where>
bool correct_wallet(Month& month)
{
    Client* const client = month.some_client();
    if (!client)
        return false;
    // Between one centavo and 60.00, and taken away three times in ten.
    const Cents amount = (1 + month.dice.below(60'00)) * (month.dice.chance(70) ? 1 : -1);
    month.book.points.push_back({.client = client, .amount = amount});
    if (where == OnThePhone) {
        month.phone.operate("monedero_ajustar",
                            {{"cliente", client->number}, {"monto", amount}, {"nota", "Error"}});
        return true;
    }
    open_customer(month.till, "Clientes", *client);
    // The screen has a button for each direction and takes the bare amount, while the phone gets
    // one number with its sign.
    month.till.click(amount > 0 ? "Sumar" : "Quitar");
    month.till.fill("Corrección", std::abs(amount));
    month.till.fill("Motivo", "Error");
    month.till.click("Guardar corrección");
    return true;
}

template <Where where>
bool change_limit(Month& month)
{
    Client* const client = month.some_client();
    if (!client)
        return false;
    // 0, 750.00, 1500.00 or 2250.00. Nothing keeps it above what the customer owes already.
    client->limit = month.dice.below(4) * 750'00;
    if (where == OnThePhone) {
        month.phone.operate("cliente_limite", {{"id", client->number}, {"limite", client->limit}});
        return true;
    }
    // The same steps serve the till and the second computer; this picks which of them takes them.
    Desk& desk = month.desk(where);
    open_customer(desk, "Clientes", *client);
    desk.fill("Límite de crédito", client->limit);
    desk.click("Guardar");
    return true;
}

// Two throws may bring the same customer twice. The book is asked first, and what it refuses isn't
// tried on the phone.
bool merge_customers(Month& month)
{
    Client* const kept = month.some_client();
    Client* const other = month.some_client();
    if (!kept || !month.book.merge(true, *kept, *other).empty())
        return false;
    month.phone.operate("cliente_unir", {{"conservar", kept->number}, {"otro", other->number}});
    return true;
}

template <Where where>
bool count_stock(Month& month)
{
    const std::int64_t index = month.dice.below(category_count);
    // Read before the correction goes into the book, as both the difference and the phone's
    // fingerprint need the old number.
    const std::int64_t booked = month.book.stock_table()[index][1];
    // Two more or three fewer than the book says, but starting from at least 10, so the count
    // can't fall below 7. With 40 booked it is 42 or 37, with -4 booked it is 12 or 7.
    const std::int64_t counted = std::max<std::int64_t>(booked, 10) + (month.dice.chance(50) ? 2 : -3);
    // The book keeps what was added and not the count, so a count of 12 where -4 was booked adds
    // 16.
    month.book.stock_added[index] += counted - booked;
    if (where == OnThePhone) {
        // Categories have ids from 1 and the table starts at 0, hence the one added. The booked
        // number goes along as the state the phone has seen.
        month.phone.act("inventario", index + 1, std::to_string(booked), {{"nueva", counted}});
        return true;
    }
    Desk& desk = month.desk(where);
    desk.go_to("Inventario");
    desk.click(garments[index].name);
    desk.fill("Existencia", std::to_string(counted));
    desk.click("Guardar");
    return true;
}

template <Where where>
bool receive_goods(Month& month)
{
    const std::int64_t index = month.dice.below(category_count);
    // From 20 to 99. They are added to whatever there is, so no fingerprint of the old stock is
    // needed.
    const std::int64_t pieces = 20 + month.dice.below(80);
    month.book.stock_added[index] += pieces;
    if (where == OnThePhone) {
        month.phone.operate("categoria_entrada", {{"id", index + 1}, {"piezas", pieces}});
        return true;
    }
    Desk& desk = month.desk(where);
    desk.go_to("Inventario");
    desk.click(garments[index].name);
    desk.fill("Piezas", std::to_string(pieces));
    desk.click("Registrar entrada");
    return true;
}

/// Whether the cashiers need leave to cancel, and to withdraw.
bool change_rights(Month& month)
{
    constexpr std::array policies{"libre", "tope", "autorizacion"};
    // The book isn't told, since no amount depends on it. Whoever cancels looks on the screen
    // whether leave is asked for, as get_leave_to_cancel does. Both settings are thrown each time
    // and may come out as they were.
    month.phone.operate("config_guardar", {{"perm_cancel", month.dice.chance(50) ? "1" : "0"},
                                           {"withdraw_policy", month.dice.pick(policies)}});
    return true;
}

// AtHome goes with Home, except for the goods received there, which are marked HomeUnrefreshed.
// Cancelling a ticket at the till is a cashier's deed, and that is why it has to deal with asking
// for leave. A new deed has to be given a row here to take part.
constexpr Deed deeds[]{
    {"ticket cancelled", 3, Deed::Cashier, cancel_ticket<AtTheTill>},
    {"ticket cancelled, phone", 2, Deed::Phone, cancel_ticket<OnThePhone>},
    {"layaway cancelled", 1, Deed::Owner, cancel_layaway<AtTheTill>},
    {"layaway cancelled, phone", 1, Deed::Phone, cancel_layaway<OnThePhone>},
    {"movement changed in the reports", 3, Deed::Owner, change_movement},
    {"wallet corrected", 1, Deed::Owner, correct_wallet<AtTheTill>},
    {"wallet corrected, phone", 1, Deed::Phone, correct_wallet<OnThePhone>},
    {"credit limit changed, phone", 1, Deed::Phone, change_limit<OnThePhone>},
    {"credit limit changed, second computer", 1, Deed::Home, change_limit<AtHome>},
    {"customers merged, phone", 1, Deed::Phone, merge_customers},
    {"stock counted", 1, Deed::Owner, count_stock<AtTheTill>},
    {"stock counted, phone", 1, Deed::Phone, count_stock<OnThePhone>},
    {"stock counted, second computer", 1, Deed::Home, count_stock<AtHome>},
    {"goods received, second computer", 1, Deed::HomeUnrefreshed, receive_goods<AtHome>},
    {"goods received", 1, Deed::Owner, receive_goods<AtTheTill>},
    {"goods received, phone", 1, Deed::Phone, receive_goods<OnThePhone>},
    {"rights changed, phone", 1, Deed::Phone, change_rights},
};

} // namespace

// A view of a table that lasts as long as the program, so it may be kept.
std::span<const Deed> corrections()
{
    return deeds;
}

} // namespace tendora::model
