/*
 * Writes the audit trail, raises alerts for some of its actions and reads it back from the newest
 * entry. A row is written in the caller's transaction or in one of its own, so it stands or falls
 * with the change it tells of. Its alert waits for the commit. Both readers get their rows from
 * `each_entry_before`, which goes down by id, and the three functions at the end only word a text
 * for `write_audit`.
 */
#include "db/base/bitacora.h"

#include "comun/fechas.h"
#include "comun/texto.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <limits>

namespace tendora {

namespace {

struct AlertTitle {
    std::string_view action;
    std::string_view title;
};

// Only these actions alert; others, such as "bloqueo", are just logged. The match is exact, so an
// action renamed where it is written must be renamed here too.
constexpr std::array alert_titles{
    AlertTitle{"retiro", "Retiro de efectivo"},
    AlertTitle{"abrir_cajon", "Cajón abierto sin venta"},
    AlertTitle{"cancelacion", "Venta cancelada"},
    AlertTitle{"borrar_corte", "Corte borrado"},
    AlertTitle{"restauracion", "Base de datos restaurada"},
    AlertTitle{"borrar_retiro", "Retiro borrado"},
    AlertTitle{"borrar_ticket", "Ticket borrado"},
    AlertTitle{"corte_faltante", "Corte con faltante"},
    AlertTitle{"borrar_apartado", "Apartado borrado"},
    AlertTitle{"descuento_grande", "Descuento mayor al tope"},
    AlertTitle{"cancelar_apartado", "Apartado cancelado"},
    AlertTitle{"modificar_reporte", "Reporte modificado"},
};

/// The headline under which administrators hear of such an action, if they do.
std::optional<std::string_view> alert_title(std::string_view action)
{
    const auto found = std::ranges::find(alert_titles, action, &AlertTitle::action);
    if (found == alert_titles.end())
        return std::nullopt;
    return found->title;
}

// Falls back to "Alguien" without a user, for a deleted one and when the read fails: a missing
// name must not hold up the alert.
std::string name_for_alert(Db& db, std::optional<Id> user_id)
{
    const auto name = db.maybe_value<std::string>("SELECT name FROM users WHERE id=?1", user_id);
    return name && *name ? **name : "Alguien";
}

constexpr Id newest = std::numeric_limits<Id>::max();

/// From the newest to the oldest.
Result<void> each_entry_before(Db& db, Id before, std::int64_t limit,
                               const std::function<void(Id id, AuditRow entry)>& take)
{
    // The LEFT JOIN keeps entries whose user is gone or was never given. Paging by id, not by
    // offset, means that new rows cannot shift the next page.
    return db.each_row(
        "SELECT a.at, COALESCE(u.name,'—'), a.action, a.detail, a.id FROM audit a"
        " LEFT JOIN users u ON u.id=a.user_id WHERE a.id<?1 ORDER BY a.id DESC LIMIT ?2",
        [&](const Row& row) { take(row.integer(4), {row.text(0), row.text(1), row.text(2), row.text(3)}); }, before,
        limit);
}

} // namespace

Result<void> write_audit(Db& db, std::optional<Id> user_id, std::string_view action, std::string_view detail)
{
    if (!db.in_transaction()) { // which is refused when a restore has just replaced what the row would tell of
        auto tx = TRY(Transaction::begin(db));
        // Runs one level deep: the inner call finds the transaction open and goes on to the
        // insert.
        TRY(write_audit(db, user_id, action, detail));
        return tx.commit();
    }
    TRY(db.run("INSERT INTO audit(at,user_id,action,detail) VALUES(?1,?2,?3,?4)", now_timestamp(), user_id, action,
               detail));
    const auto title = alert_title(action);
    if (!title || !db.alert_sink)
        return {};
    // The text is made now and the sink copied, because the views passed in may be gone by the
    // time of the commit. After a rollback nobody is alerted of something that did not happen.
    db.after_commit([sink = db.alert_sink, text = fmt::format("{} · {}: {}", *title, name_for_alert(db, user_id),
                                                              trim(detail))] { sink(text); });
    return {};
}

Result<std::vector<AuditRow>> list_audit(Db& db, std::int64_t limit)
{
    std::vector<AuditRow> entries;
    TRY(each_entry_before(db, newest, limit, [&](Id, AuditRow entry) { entries.push_back(std::move(entry)); }));
    return entries;
}

Result<std::vector<AuditRow>> search_audit(Db& db, std::int64_t limit,
                                           const std::function<bool(const AuditRow&)>& is_sought)
{
    constexpr std::int64_t block = 500; // what lies near is found without reading years
    std::vector<AuditRow> found;
    Id oldest = newest;
    // `read` starts full only to enter the loop; a block that is not full was the last. With 1200
    // entries and few matches it reads 500, 500 and 200. A limit of 0 reads nothing.
    for (std::int64_t read = block; read == block && std::ssize(found) < limit;) {
        read = 0;
        TRY(each_entry_before(db, oldest, block, [&](Id id, AuditRow entry) {
            // Moves on with every entry, sought or not, so the next block begins right below this
            // one.
            oldest = id;
            ++read;
            // The block is read to its end even when the limit is reached, but no further entry is
            // tested or kept.
            if (std::ssize(found) < limit && is_sought(entry))
                found.push_back(std::move(entry));
        }));
    }
    return found;
}

Result<void> audit_auto_lock(Db& db, const User& user, std::int64_t minutes)
{
    return write_audit(db, user.id, "bloqueo", fmt::format("Sin usar {} minutos", minutes));
}

Result<void> audit_phone_approval(Db& db, const User& user, const User& approver, std::string_view request)
{
    // The row is filed under `user`; the approver appears only in the text.
    return write_audit(db, user.id, "autorizado_celular",
                       fmt::format("{} autorizó desde el celular: {}", approver.name, trim(request)));
}

Result<void> audit_permission_revoked(Db& db, const User& user, std::string_view revoker,
                                      std::string_view permission, std::string_view granter)
{
    // The names are written out as texts, so the entry reads the same after a user is renamed or
    // deleted.
    return write_audit(db, user.id, "permiso_quitado",
                       fmt::format("{} quitó desde el celular el permiso para {} (lo había dado {})", revoker,
                                   permission, granter));
}

} // namespace tendora
