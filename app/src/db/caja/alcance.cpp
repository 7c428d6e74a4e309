/*
 * Looks up what a correction would leave as it was and words it for the user; nothing is written
 * here. `describe_unchanged` starts from the movement itself and then asks about its ticket, its
 * customer's wallet and what it paid for, in that order, and the first that applies gives the
 * sentence. The other two rely on `find_payment` alone, which links a withdrawal to a wage or a
 * bale by number and by time.
 */
#include "db/caja/alcance.h"

#include "comun/codigos.h"

#include <fmt/format.h>

namespace tendora {
namespace {

enum class PaidIn { OpenShift, ClosedShift };

/// Where "Pagos" has something as paid by this withdrawal, or this bale, by one that is still there. A payment is
/// written right after its withdrawal; once that is deleted, a later movement gets its number.
Result<std::optional<PaidIn>> find_payment(Db& db, std::optional<Id> withdrawal, std::optional<Id> pack)
{
    // A payment counts only from its withdrawal's time to 5 seconds later: for 10:00:00, one at
    // 10:00:05 belongs to it and one at 10:00:06 does not. The argument left empty is bound as
    // NULL, which equals nothing, so only the other one selects. A bale can have several payments;
    // the descending order lets one in a closed shift win over one in an open shift.
    return db.maybe_row(
        "SELECT EXISTS(SELECT 1 FROM shifts WHERE id=m.shift_id AND closed_at IS NOT NULL) FROM ("
        " SELECT movement_id, paid_at AS at, NULL AS pack_id FROM payroll"
        " UNION ALL SELECT movement_id, created_at, id FROM packs"
        " UNION ALL SELECT i.movement_id, i.created_at, p.id FROM pack_payments i"
        " JOIN packs p ON p.id=i.pack_id) paid"
        " JOIN movements m ON m.id=paid.movement_id AND m.kind='retiro'"
        " AND paid.at BETWEEN m.created_at AND datetime(m.created_at,'+5 seconds')"
        " WHERE m.id=?1 OR paid.pack_id=?2 ORDER BY 1 DESC LIMIT 1",
        [](const Row& row) { return row.flag(0) ? PaidIn::ClosedShift : PaidIn::OpenShift; }, withdrawal, pack);
}

struct Corrected {
    std::string kind;
    std::optional<Id> ticket; ///< while it is not cancelled
    Cents total = 0;
    bool has_wallet = false; ///< its customer, who is in the book
};

Result<std::optional<Corrected>> find_corrected(Db& db, Id movement_id, std::string_view made_at)
{
    // The outer join keeps a movement that has no ticket, or a cancelled one, with `ticket` empty.
    // A layaway's number can equal a ticket's, so `ticket` means something only once the kind has
    // been checked.
    return db.maybe_row(
        "SELECT m.kind, s.id, COALESCE(s.total,0), EXISTS(SELECT 1 FROM wallet w JOIN customers c"
        " ON c.id=w.customer_id AND c.active=1 WHERE w.customer_id=m.customer_id)"
        " FROM movements m LEFT JOIN sales s ON s.id=m.ref_id AND s.status='ok' WHERE m.id=?1 AND m.created_at=?2",
        [](const Row& row) { return Corrected{row.text(0), row.maybe_integer(1), row.integer(2), row.flag(3)}; },
        movement_id, made_at);
}

} // namespace

Result<std::string> describe_unchanged(Db& db, Id movement_id, std::string_view made_at, Correction correction)
{
    const bool is_deleted = correction == Correction::Deletion;
    const auto movement = TRY(find_corrected(db, movement_id, made_at));
    if (!movement)
        return {};
    if (movement->kind == MovementKind::sale && movement->ticket)
        return is_deleted
                   ? fmt::format("Solo se borra el pago; el ticket {} sigue vendido. Para borrar la venta, "
                                 "usa «Borrar» en Ventas.",
                                 *movement->ticket)
                   : fmt::format("El ticket {} sigue en {}: lo vendido, la ganancia y el monedero no cambian.",
                                 *movement->ticket, format_money(movement->total));
    if (movement->kind == MovementKind::credit_payment && movement->has_wallet)
        return "El monedero no cambia; si ganó de más, corrígelo en Clientes.";
    // Asked for a change only; after a deletion, `describe_kept_payment` tells about the payment
    // instead.
    if (!is_deleted && TRY(find_payment(db, movement_id, {})))
        return "En Pagos no cambia lo que se pagó.";
    return {};
}

Result<std::string> describe_kept_payment(Db& db, Id withdrawal_id)
{
    // The withdrawal's row has to be there still, since `find_payment` joins it; after the
    // deletion the answer would be empty.
    if (!TRY(find_payment(db, withdrawal_id, {})))
        return {};
    return "Retiro borrado; en Pagos sigue como pagado. Si falta pagarlo, haz otro retiro.";
}

Result<std::string> describe_kept_withdrawal(Db& db, Id pack_id)
{
    const std::optional<PaidIn> paid = TRY(find_payment(db, {}, pack_id));
    if (!paid)
        return {};
    return *paid == PaidIn::OpenShift // a cut that was right stays right
               ? "Paca borrada. Si se pagó de la caja, borra también su retiro."
               : "Paca borrada; su retiro sigue en el corte. Para anotarla otra vez: Pagos, «Ventas del negocio».";
}

} // namespace tendora
