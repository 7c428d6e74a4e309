/*
 * Corrects cash movements that are already stored, by deleting or editing them, and brings along
 * the figures that depend on them. Permission is checked first; then one transaction loads the
 * movement, changes it, recomputes where needed and writes the audit row. The commit comes last,
 * so a step that fails returns before it. Withdrawals and deposits have a deletion of their own,
 * which works on open shifts, where no stored cut has to follow.
 */
#include "comun/codigos.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/caja/asientos.h"
#include "db/caja/caja.h"
#include "db/papelera/papelera.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

namespace tendora {
namespace {

struct StoredMovement {
    Id shift_id;
    std::string kind;
    std::string method;
    Cents amount;
    std::string note;
};

/// `thing` follows "No se encontró" when there is no such movement.
Result<StoredMovement> load_movement(Db& db, Id id, std::string_view thing)
{
    auto found = TRY(db.maybe_row(
        "SELECT shift_id, kind, method, amount, note FROM movements WHERE id=?1",
        [](const Row& row) {
            return StoredMovement{row.integer(0), row.text(1), row.text(2), row.integer(3), row.text(4)};
        },
        id));
    if (!found)
        return not_found(std::string(thing));
    return std::move(*found);
}

// Runs in the caller's transaction. The snapshot finds the row by its id, so it has to come before
// the DELETE.
Result<void> move_to_trash(Db& db, const User& user, Id id, std::string_view kind, std::string_view label)
{
    const Id entry = TRY(create_trash_entry(db, user, kind, label));
    TRY(snapshot_rows_to_trash(db, entry, "movements", "id=?1", id));
    return db.run("DELETE FROM movements WHERE id=?1", id);
}

} // namespace

Result<void> delete_movement(Db& db, const User& user, Id id)
{
    TRY(require_permission(db, user, Permission::Settings));
    auto tx = TRY(Transaction::begin(db));
    const StoredMovement movement = TRY(load_movement(db, id, "el movimiento"));
    const std::string_view kind = movement_kind_label(movement.kind);
    const std::string amount = format_money(movement.amount);
    // Looked up while the movement still exists; the recomputing waits until it is gone, so that
    // it works on the rows that remain.
    const std::optional<Id> paid_ticket = TRY(find_paid_ticket(db, id));
    TRY(move_to_trash(
        db, user, id, "movimiento",
        fmt::format("{} de {} ({}) · {}", kind, amount, payment_method_label(movement.method), movement.note)));
    if (paid_ticket)
        TRY(recompute_ticket_payments(db, *paid_ticket));
    // Changes nothing for a shift that is still open: the UPDATE in there matches closed ones.
    TRY(recompute_closed_shift(db, {{movement.shift_id}}));
    TRY(write_audit(
        db, user.id, "modificar_reporte",
        fmt::format("Borró movimiento {} ({}): {} {} {}", id, kind, amount, movement.method, movement.note)));
    return tx.commit();
}

Result<void> modify_movement(Db& db, const User& user, Id id, Cents amount, std::string_view method,
                             std::string_view note)
{
    TRY(require_permission(db, user, Permission::Settings));
    if (amount < 1)
        return invalid("La cantidad debe ser mayor a $0.");
    TRY(check_payment_method(method));
    auto tx = TRY(Transaction::begin(db));
    // Loaded before the UPDATE, because the audit line shows the old amount and method beside the
    // new. Kind and shift stay as they were.
    const StoredMovement before = TRY(load_movement(db, id, "el movimiento"));
    TRY(db.run("UPDATE movements SET amount=?2, method=?3, note=?4 WHERE id=?1", id, amount, method, trim(note)));
    if (const auto paid_ticket = TRY(find_paid_ticket(db, id)))
        TRY(recompute_ticket_payments(db, *paid_ticket));
    TRY(recompute_closed_shift(db, {{before.shift_id}}));
    TRY(write_audit(db, user.id, "modificar_reporte",
                    fmt::format("Movimiento {} ({}): {} {} → {} {}", id, movement_kind_label(before.kind),
                                format_money(before.amount), before.method, format_money(amount), method)));
    return tx.commit();
}

Result<void> delete_cash_movement(Db& db, const User& user, Id id)
{
    TRY(require_permission(db, user, Permission::Settings));
    auto tx = TRY(Transaction::begin(db));
    const StoredMovement movement = TRY(load_movement(db, id, "el retiro"));
    if (movement.kind != MovementKind::withdrawal && movement.kind != MovementKind::deposit)
        return invalid("Solo se pueden borrar retiros e ingresos.");
    // A closed shift has stored totals that this deletion would upset. As it must be open, nothing
    // is recomputed here.
    TRY(check_shift_open(db, movement.shift_id));
    const std::string amount = format_money(movement.amount);
    // The bin entry carries the movement's own kind code here, where `delete_movement` files its
    // entries under "movimiento".
    TRY(move_to_trash(db, user, id, movement.kind,
                      fmt::format("{} de {} · {}", movement.kind == MovementKind::withdrawal ? "Retiro" : "Ingreso",
                                  amount, movement.note)));
    TRY(write_audit(db, user.id, "borrar_retiro", fmt::format("{}: {}", amount, movement.note)));
    return tx.commit();
}

} // namespace tendora
