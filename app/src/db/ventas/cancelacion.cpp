/*
 * Takes sales back in two ways. A cancellation keeps the ticket, marks it cancelled, puts the
 * pieces back in stock and enters the refund in the shift that is given. A deletion copies a
 * ticket or a whole closed shift into the recycle bin, removes the rows and then recomputes the
 * other shifts whose totals included that money. Each copy has to come before its removal, and
 * each recomputation after it. write_cancellation opens no transaction and needs one from its
 * caller, as cancel_sale does.
 */
#include "db/ventas/cancelacion.h"

#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/apartados/apartados.h"
#include "db/base/bitacora.h"
#include "db/caja/asientos.h"
#include "db/caja/caja.h"
#include "db/inventario/inventario.h"
#include "db/monedero/monedero.h"
#include "db/papelera/papelera.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

#include <set>

namespace tendora {
namespace {

Result<void> check_cancellable(const Sale& sale)
{
    if (!sale.is_cash_sale())
        return invalid("Solo se cancelan ventas de contado. Los créditos y apartados se ajustan en su pantalla.");
    if (sale.is_cancelled())
        return invalid("Ese ticket ya estaba cancelado.");
    if (!is_sold_today(sale))
        return invalid("Solo se pueden cancelar o cambiar tickets del mismo día.");
    return {};
}

Result<std::vector<Id>> list_shift_sale_ids(Db& db, Id shift_id)
{
    return db.values<Id>("SELECT id FROM sales WHERE shift_id=?1", shift_id);
}

/// Those made while the shift was open and those delivered in it.
Result<std::vector<Id>> list_shift_layaway_ids(Db& db, const Shift& shift)
{
    // Both ends of the shift are included. The shift must be closed: without closed_at the
    // comparison matches nothing, and layaways made in it would be missed.
    return db.values<Id>("SELECT id FROM layaways WHERE created_at>=?2 AND created_at<=?3"
                         " OR id IN (SELECT ref_id FROM sales WHERE shift_id=?1 AND kind='apartado') ORDER BY id",
                         shift.id, shift.opened_at, shift.closed_at);
}

struct PurgedSale {
    std::string description;   ///< "Venta, $349.00"
    std::vector<Id> shift_ids; ///< whose totals it was part of
};

/// Removes the ticket with all that hangs on it and puts its pieces back; copies nothing and audits nothing.
Result<PurgedSale> purge_sale(Db& db, Id sale_id)
{
    const auto [sale, items] = TRY(require_sale(db, sale_id));
    // A cancelled sale has already returned its pieces. Doing it again would turn a sale of 2
    // pieces into 4 back in stock.
    if (!sale.is_cancelled())
        TRY(adjust_category_stock(db, items, +1));
    // Has to be read before the next statement, because the shifts are found through the movements
    // it deletes.
    std::vector<Id> shift_ids = TRY(list_sale_shift_ids(db, movements_of_sale, sale_id));
    TRY(db.run(fmt::format("DELETE FROM movements WHERE {}", movements_of_sale), sale_id));
    TRY(db.run("DELETE FROM sale_items WHERE sale_id=?1", sale_id));
    TRY(db.run("DELETE FROM wallet WHERE sale_id=?1", sale_id));
    TRY(db.run("DELETE FROM sales WHERE id=?1", sale_id));
    return PurgedSale{fmt::format("{}, {}", sale_kind_label(sale.kind), format_money(sale.total)),
                      std::move(shift_ids)};
}

/// Returns the other shifts that held money of what went into the bin.
Result<std::vector<Id>> move_shift_to_trash(Db& db, Id entry, const Shift& shift)
{
    // A set, because several tickets may have touched the same shift and each needs recomputing
    // only once.
    std::set<Id> touched;
    TRY(snapshot_rows_to_trash(db, entry, "shifts", "id=?1", shift.id));

    // Layaways first: each takes the ticket of its delivery along.
    const std::vector<Id> layaways = TRY(list_shift_layaway_ids(db, shift));
    for (const Id layaway : layaways) {
        // purge_layaway_records leaves nothing to copy, so the snapshot goes first; the same holds
        // for the sales below.
        TRY(snapshot_layaway_to_trash(db, entry, layaway));
        const PurgedLayaway purged = TRY(purge_layaway_records(db, layaway));
        touched.insert(purged.shift_ids.begin(), purged.shift_ids.end());
    }
    // Listed only after the layaways are gone. An earlier list would still hold their delivery
    // tickets, and purge_sale would fail to find them.
    const std::vector<Id> sales = TRY(list_shift_sale_ids(db, shift.id));
    for (const Id sale : sales) {
        TRY(snapshot_sale_to_trash(db, entry, sale));
        const PurgedSale purged = TRY(purge_sale(db, sale));
        touched.insert(purged.shift_ids.begin(), purged.shift_ids.end());
    }

    // What is left are movements tied to no purged ticket or layaway, such as a "retiro".
    TRY(snapshot_rows_to_trash(db, entry, "movements", "shift_id=?1", shift.id));
    TRY(db.run("DELETE FROM movements WHERE shift_id=?1", shift.id));
    TRY(db.run("DELETE FROM shifts WHERE id=?1", shift.id));
    // The shift itself no longer exists, so there is nothing to recompute for it.
    touched.erase(shift.id);
    return std::vector(touched.begin(), touched.end());
}

} // namespace

Refund sale_refund(const Sale& sale)
{
    return compute_refund({
        .total = sale.total,
        .cash = sale.cash,
        .card = sale.card,
        .change_given = sale.change_given,
        .transfer = sale.transfer,
        .wallet_used = sale.wallet_used,
    });
}

bool is_sold_today(const Sale& sale)
{
    // created_at is text that begins with the day, so comparing the start is enough.
    return sale.created_at.starts_with(today_text());
}

Result<Refund> cancel_sale(Db& db, const User& user, Id shift_id, Id sale_id, std::string_view reason)
{
    auto tx = TRY(Transaction::begin(db));
    const Refund refund = TRY(write_cancellation(db, user, shift_id, sale_id, reason));
    TRY(tx.commit());
    return refund;
}

Result<Refund> write_cancellation(Db& db, const User& user, Id shift_id, Id sale_id, std::string_view reason)
{
    // All checks come before the first write, and the reason is trimmed first so that one made of
    // spaces counts as empty.
    TRY(require_permission(db, user, Permission::Cancellations));
    reason = trim(reason);
    if (reason.empty())
        return invalid("Escribe el motivo de la cancelación.");

    TRY(check_shift_open(db, shift_id));
    const auto [sale, items] = TRY(require_sale(db, sale_id));
    TRY(check_cancellable(sale));
    const Refund refund = sale_refund(sale);
    // Only the cash part has to be in the drawer; what goes back to a card or by transfer doesn't
    // depend on it.
    TRY(check_drawer_holds(db, shift_id, refund.cash));

    // Taken once, so that the ticket and its movements carry the same time.
    const std::string now = now_timestamp();
    TRY(db.run(
        "UPDATE sales SET status='cancelada', cancelled_at=?2, cancelled_by=?3, cancel_reason=?4 WHERE id=?1",
        sale_id, now, user.id, reason));
    TRY(adjust_category_stock(db, items, +1));
    // What counted toward rewards was paid with the sale, whatever a correction has made of it since.
    const Refund worth{.cash = subtract_money(sale.total, refund.wallet), .wallet = refund.wallet};
    // In `worth`, cash stands for whatever the wallet did not pay. With a total of 25000 and 50
    // going back to the wallet it is 24950, even if all of that was paid by card.
    TRY(reverse_wallet_for_cancelled_sale(db, user, sale_id, worth));
    // Entered in the shift that gives the money back, which need not be the one that made the
    // sale.
    TRY(insert_movements_by_method(db,
                                   {.shift_id = shift_id,
                                    .user_id = user.id,
                                    .at = now,
                                    .kind = MovementKind::cancellation,
                                    .ref_id = sale_id,
                                    .note = reason},
                                   refund.cash, refund.card, refund.transfer));
    TRY(write_audit(db, user.id, "cancelacion",
                    fmt::format("Ticket {} ({}): {}", sale_id, format_money(sale.total), reason)));
    return refund;
}

Result<void> delete_ticket(Db& db, const User& user, Id sale_id)
{
    // Settings has no switch for employees, so only administrators delete, whereas cancelling can
    // be opened to employees.
    TRY(require_permission(db, user, Permission::Settings));
    // A ticket that belongs to a layaway is not removed alone: the whole layaway is deleted with
    // it.
    if (const auto layaway = TRY(find_ticket_layaway(db, sale_id)))
        return delete_layaway(db, user, *layaway);

    auto tx = TRY(Transaction::begin(db));
    const auto [sale, items] = TRY(require_sale(db, sale_id));
    // Comes first because the snapshot needs the id of the entry it belongs to.
    const Id entry = TRY(create_trash_entry(
        db, user, "ticket",
        fmt::format("Ticket {} · {} · {}", sale_id, sale_kind_label(sale.kind), format_money(sale.total))));
    TRY(snapshot_sale_to_trash(db, entry, sale_id));
    const PurgedSale purged = TRY(purge_sale(db, sale_id));
    // Runs after the purge, so that the new totals no longer include the ticket.
    TRY(recompute_closed_shift(db, purged.shift_ids));
    TRY(write_audit(db, user.id, "borrar_ticket", fmt::format("Ticket {} ({})", sale_id, purged.description)));
    return tx.commit();
}

Result<void> delete_shift(Db& db, const User& user, Id shift_id)
{
    TRY(require_permission(db, user, Permission::Settings));
    auto tx = TRY(Transaction::begin(db));
    const std::optional<Shift> shift = TRY(get_shift(db, shift_id));
    if (!shift)
        return not_found(fmt::format("el turno {}", shift_id));
    // Besides the missing count, an open shift has no closing time, which the search for its
    // layaways needs.
    if (!shift->closed_at)
        return invalid("Ese turno sigue abierto; primero haz su corte.");

    const std::string opened = timestamp_to_display(shift->opened_at);
    const Id entry = TRY(create_trash_entry(
        db, user, "corte", fmt::format("Corte del turno {} · {} · {}", shift_id, shift->opener, opened)));
    const std::vector<Id> touched = TRY(move_shift_to_trash(db, entry, *shift));
    // Other shifts may have taken payments on the same layaways or tickets, and those movements
    // are gone now too.
    TRY(recompute_closed_shift(db, touched));
    TRY(write_audit(db, user.id, "borrar_corte",
                    fmt::format("Corte del turno {} (abrió {}, {})", shift_id, shift->opener, opened)));
    return tx.commit();
}

} // namespace tendora
