/*
 * Writes the movements that payments and refunds leave in a shift, and brings a ticket's own
 * amounts back in line with them after a correction. The checks come first and write nothing.
 * `insert_movement` adds one row, and `insert_movements_by_method` calls it for each way of paying
 * that was used. After a movement is corrected, `find_paid_ticket` tells which ticket
 * `recompute_ticket_payments` has to add up again.
 */
#include "db/caja/asientos.h"

#include "comun/codigos.h"
#include "db/caja/caja.h"

#include <fmt/format.h>

namespace tendora {

Result<void> check_instalment(Cents amount, std::string_view method)
{
    TRY(check_payment_method(method));
    if (amount < 1)
        return invalid("Escribe el monto del abono.");
    return {};
}

Result<void> check_drawer_holds(Db& db, Id shift_id, Cents cash)
{
    // A refund without cash passes before the drawer is looked at.
    if (cash < 1)
        return {};
    const CashSummary summary = TRY(get_shift_summary(db, shift_id));
    // Giving back exactly what the drawer should hold is allowed.
    if (expected_cash(summary) < cash)
        return invalid(fmt::format("No hay suficiente efectivo en caja para devolver {}.", format_money(cash)));
    return {};
}

Result<Id> insert_movement(Db& db, const MovementCause& cause, std::string_view method, Cents amount)
{
    TRY(db.run("INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount,customer_id,ref_id,note)"
               " VALUES(?1,?2,?3,?4,?5,?6,?7,?8,?9)",
               cause.shift_id, cause.user_id, cause.at, cause.kind, method, amount, cause.customer_id, cause.ref_id,
               cause.note));
    // To be read before the next insert on this connection, which would replace it.
    return db.last_insert_id();
}

Result<std::optional<Id>> find_paid_ticket(Db& db, Id movement_id)
{
    return db.maybe_value<Id>("SELECT ref_id FROM movements WHERE id=?1 AND kind IN ('venta','abono_credito')"
                              " AND ref_id IS NOT NULL",
                              movement_id);
}

Result<void> recompute_ticket_payments(Db& db, Id sale_id)
{
    if (db.is_remote()) // tickets belong to the till, which does this when it takes the correction in
        return {};
    Cents cash = 0;
    Cents card = 0;
    Cents transfer = 0;
    const auto add = [&](const Row& row) {
        const std::string method = row.text(0);
        // A method that is neither cash nor transfer is added to the card sum.
        Cents& sum = method == PaymentMethod::cash ? cash : method == PaymentMethod::transfer ? transfer : card;
        sum = add_money(sum, row.integer(1));
    };
    // Cancellations are left out, so the sums stay what was paid in. The movement holds cash
    // without the change, the ticket holds what was handed over: with 8000 in movements and 2000
    // of change, `cash` becomes 10000. SQLite works out the right-hand sides from the old row, so
    // `cash` still sees the old change.
    TRY(db.each_row("SELECT method, amount FROM movements WHERE ref_id=?1 AND kind IN ('venta','abono_credito')",
                    add, sale_id));
    // Without cash there was no change either.
    return db.run("UPDATE sales SET cash=?2+change_given*(?2>0), change_given=change_given*(?2>0), card=?3,"
                  " transfer=?4 WHERE id=?1",
                  sale_id, cash, card, transfer);
}

Result<void> insert_movements_by_method(Db& db, const MovementCause& cause, Cents cash, Cents card, Cents transfer)
{
    const std::pair<std::string_view, Cents> parts[] = {
        {PaymentMethod::cash, cash}, {PaymentMethod::card, card}, {PaymentMethod::transfer, transfer}};
    for (const auto& [method, amount] : parts)
        if (amount > 0)
            TRY(insert_movement(db, cause, method, amount));
    return {};
}

} // namespace tendora
