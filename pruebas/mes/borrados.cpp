/// What goes into the recycle bin, and what comes back.
#include "pruebas/mes/mes.h"

namespace tendora::model {
namespace {

// Takes the base of all records, so it serves tickets and layaways alike.
constexpr auto any = [](const Record&) { return true; };

/// One that the book has struck out by now.
template <class Item>
Item* strike_some(Month& month, std::deque<Item>& items, auto&& fits)
{
    // The book goes first: an empty refusal means that it has struck the record out, and the
    // caller must then do the same in the program. With nothing that fits, or a refusal, the
    // answer is null and the program must be left alone. The record itself stays in its container,
    // so the pointer can still be read for its number and time.
    Item* const item = month.some(items, fits);
    return item && month.book.remove(true, *item).empty() ? item : nullptr;
}

// The place is a template argument, so each version can stand in the table below as a plain
// function. True means that it has been done, false that there was nothing to do it with.
template <Where where>
bool delete_ticket(Month& month)
{
    const Ticket* const ticket = strike_some(month, month.book.tickets, any);
    if (!ticket)
        return false;
    if (where == OnThePhone) {
        month.phone.operate("ticket_borrar", {{"id", ticket->number}});
        return true;
    }
    // The till still has the ticket, though the book has struck it out, so the usual way leads to
    // it.
    open_ticket(month, *ticket);
    month.till.click("Borrar ticket");
    month.till.click("Sí, borrar");
    return true;
}

// The report opened here is that of today, so a ticket of another day wouldn't be in it. Those
// that come from a layaway are left out. The row is found by number and time together, since a
// number alone could also stand in another cell.
bool delete_ticket_in_reports(Month& month)
{
    const Ticket* const ticket = strike_some(
        month, month.book.tickets, [&](const Ticket& one) { return !one.hold && one.day == month.book.day; });
    if (!ticket)
        return false;
    open_report(month.till, "Hoy", "Ventas");
    month.till.click_in_row({std::to_string(ticket->number), shown(ticket->made.at)}, "Borrar");
    confirm_correction(month.till);
    return true;
}

template <Where where>
bool delete_layaway(Month& month)
{
    // The book strikes it out last here, unlike with tickets, because open_layaway compares the
    // total and the payments on the screen with what the book still says.
    Hold* const hold = month.some(month.book.holds, any);
    if (!hold)
        return false;
    if (where == OnThePhone) {
        month.phone.operate("apartado_borrar", {{"id", hold->number}});
    } else {
        open_layaway(month, *hold);
        month.till.click("Borrar apartado");
        month.till.click("Sí, borrar");
    }
    return month.book.remove(true, *hold).empty();
}

bool delete_movement_in_reports(Month& month)
{
    // This has already opened the report of the right day at its movements, so the row can be
    // clicked at once.
    Money* const movement = some_recent_movement(month);
    if (!movement)
        return false;
    month.till.click_in_row(cells_of(*movement), "Borrar");
    confirm_correction(month.till);
    return month.book.remove(true, *movement).empty();
}

template <Where where>
bool delete_cash_movement(Month& month)
{
    // Sales and payments belong to a ticket or a layaway, so just plain withdrawals and deposits
    // are taken, and of those the ones whose shift is still open, as the screen shows the present
    // drawer.
    const Money* const movement = strike_some(month, month.book.money, [](const Money& one) {
        return one.turn->open && (one.reason == Reason::Withdrawal || one.reason == Reason::Deposit);
    });
    if (!movement)
        return false;
    const std::string made = to_stored_timestamp(movement->made.at);
    if (where == OnThePhone) {
        // The id is found by the stored time, which is what the book and the phone have in common.
        // The loop runs on after a match, so two movements with the same time would both be
        // deleted.
        const Json drawer = month.phone.operate("ver_caja");
        for (const Json& listed : drawer.at("movimientos"))
            if (listed.at("fecha") == made)
                month.phone.operate("movimiento_borrar", {{"id", listed.at("id")}});
        return true;
    }
    month.till.go_to("Caja y corte");
    month.till.click_in_row({std::string(time_of_day(made)), movement->made.by}, "Borrar");
    month.till.click("Sí, borrar");
    return true;
}

// The shift must have been closed, for the cut is what goes. The row is found by the time of the
// closing and who did it, not by the shift's number; the number is checked afterwards in the
// message, which tells whether the right one was hit. The till asks twice before it obeys.
bool delete_cut(Month& month)
{
    const Turn* const shift = strike_some(month, month.book.turns, [](const Turn& one) { return !one.open; });
    if (!shift)
        return false;
    month.till.go_to("Caja y corte");
    month.till.click_in_row({shown(shift->closed.at), shift->closed.by}, "Borrar");
    month.till.click("Sí, continuar");
    month.till.click("Sí, borrar");
    month.till.expect({fmt::format("Corte del turno {} borrado.", shift->number)});
    return true;
}

template <Where where>
bool delete_customer(Month& month)
{
    const Client* const client = strike_some(month, month.book.clients, is_listed);
    if (!client)
        return false;
    // The phone has no operation named after deleting for customers: deactivating one is what puts
    // it into the bin.
    if (where == OnThePhone) {
        month.phone.operate("cliente_desactivar", {{"id", client->number}});
        return true;
    }
    open_customer(month.till, "Clientes", *client);
    month.till.click("Borrar");
    month.till.click("Sí, borrar");
    return true;
}

/// What was paid for it out of the drawer stays a withdrawal.
template <Where where>
bool delete_bale(Month& month)
{
    // Just those of this month up to now, since the till looks for it in the report of this month.
    Bale* const bale =
        month.some(month.book.bales, [&](const Bale& one) { return month.so_far().holds(one.made); });
    if (!bale)
        return false;
    // The bale is marked by hand instead of through remove, so nothing else in the book changes
    // with it. Ledger::bring_back has the counterpart, which sets the mark back to 0.
    bale->bin = month.book.new_entry();
    if (where == OnThePhone) {
        month.phone.operate("paca_borrar", {{"id", bale->number}});
        return true;
    }
    open_report(month.till, "Este mes", "Ganancia");
    month.till.click_in_row({date_to_display(bale->made.at.date), pesos(bale->price)}, "Borrar");
    month.till.click("Sí, borrar");
    return true;
}

// The last one in the book is deleted, and it must be the first in the phone's list for the month,
// so both have to keep to the order of time. It is taken out of the book for good and gets no
// entry that restore could pick.
bool delete_overtime(Month& month)
{
    if (month.book.overtime.empty() || !month.so_far().holds(month.book.overtime.back().made))
        return false;
    const Json page = month.phone.operate("ver_pagos");
    month.phone.operate("extra_borrar", {{"id", page.at("extras_mes").at(0).at("id")}});
    month.book.overtime.pop_back();
    return true;
}

/// Only what nothing refers to goes into the bin, so it is made for the purpose.
void make_and_delete(Month& month, const std::string& what, const std::string& making, Json record)
{
    // The new entry does two things: it makes the name unlike any other, such as "Prueba 12", and
    // it keeps the book's numbers in step with the program's bin, since restore sends the book's
    // number as the id.
    const std::string name = fmt::format("Prueba {}", month.book.new_entry());
    record["nombre"] = name;
    month.phone.operate(what + "_" + making, record);
    // The page and its list are named by adding an s, as in ver_categorias and categorias, which
    // works for the two kinds used here. The id is then looked up by name, in the list as it
    // stands after the making.
    const Json page = month.phone.operate("ver_" + what + "s");
    for (const Json& listed : page.at(what + "s"))
        if (listed.at("nombre") == name)
            month.phone.operate(what + "_borrar", {{"id", listed.at("id")}});
}

bool delete_category(Month& month)
{
    make_and_delete(month, "categoria", "guardar", {{"precio", 10'00}, {"existencia", 0}});
    return true;
}

bool delete_user(Month& month)
{
    make_and_delete(month, "usuario", "crear", {{"nip", "90738164"}, {"rol", "empleada"}});
    return true;
}

// The book tries first, and its refusal says what the program must answer. A refusal is worth
// trying too, as the program has to refuse for the same reason; the deed then returns false, as it
// does with an empty bin, because nothing has changed.
template <Where where>
bool restore(Month& month)
{
    if (month.book.bin.empty())
        return false;
    const Id entry = month.dice.pick(month.book.bin);
    std::string note;
    const Refusal refusal = month.book.bring_back(entry, note);
    if (where == OnThePhone) {
        const std::string answer = month.phone.refusal_of("papelera_recuperar", {{"id", entry}});
        // The phone may say more than the book does, so its answer just has to begin with the same
        // refusal. Where the book agrees, it must be empty.
        EXPECT_TRUE(refusal.empty() ? answer.empty() : answer.starts_with(refusal)) << answer;
        return refusal.empty();
    }
    Desk& till = month.till;
    till.go_to("Papelera");
    // Entries count from 1 and the list from 0, so entry 3 is deletions[2]. Its time is what the
    // screen shows of it.
    till.click_in_row({shown(month.book.deletions[entry - 1].at)}, "Restaurar");
    till.click("Sí, restaurar");
    // Whatever the book has to add, such as something that didn't come back with it, must follow
    // the message word for word.
    if (refusal.empty())
        till.expect({note.empty() ? "Se restauró." : "Se restauró. " + note});
    else
        EXPECT_TRUE(till.shows(refusal));
    return refusal.empty();
}

// A template stands here once for each place, and its argument must go with the third column:
// AtTheTill with Owner, OnThePhone with Phone. The functions can't be seen from outside, so a new
// one takes part when it has a row here.
constexpr Deed deeds[]{
    {"ticket deleted", 1, Deed::Owner, delete_ticket<AtTheTill>},
    {"ticket deleted in the reports", 1, Deed::Owner, delete_ticket_in_reports},
    {"ticket deleted, phone", 1, Deed::Phone, delete_ticket<OnThePhone>},
    {"layaway deleted", 1, Deed::Owner, delete_layaway<AtTheTill>},
    {"layaway deleted, phone", 1, Deed::Phone, delete_layaway<OnThePhone>},
    {"movement deleted in the reports", 2, Deed::Owner, delete_movement_in_reports},
    {"cash in or out deleted", 2, Deed::Owner, delete_cash_movement<AtTheTill>},
    {"cash in or out deleted, phone", 2, Deed::Phone, delete_cash_movement<OnThePhone>},
    {"cut deleted", 1, Deed::Owner, delete_cut},
    {"customer deleted", 1, Deed::Owner, delete_customer<AtTheTill>},
    {"customer deleted, phone", 1, Deed::Phone, delete_customer<OnThePhone>},
    {"bale deleted", 1, Deed::Owner, delete_bale<AtTheTill>},
    {"bale deleted, phone", 1, Deed::Phone, delete_bale<OnThePhone>},
    {"overtime deleted, phone", 1, Deed::Phone, delete_overtime},
    {"category deleted, phone", 1, Deed::Phone, delete_category},
    {"user deleted, phone", 1, Deed::Phone, delete_user},
    {"restored", 6, Deed::Owner, restore<AtTheTill>},
    {"restored, phone", 6, Deed::Phone, restore<OnThePhone>},
};

} // namespace

// The table lasts as long as the program, so the view of it stays good.
std::span<const Deed> deletions()
{
    return deeds;
}

} // namespace tendora::model
