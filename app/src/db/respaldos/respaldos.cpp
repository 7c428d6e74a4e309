#include "db/respaldos/respaldos.h"

#include "comun/archivos.h"
#include "comun/fechas.h"
#include "db/base/bitacora.h"
#include "db/base/esquema.h"
#include "db/base/lecturas.h"

#include <fmt/format.h>
#include <sqlite3.h>

#include <utility>
#include <vector>

namespace tendora {
namespace {

/// Every page of the one becomes that of the other, in one transaction.
Result<void> copy_database(Connection& from, Connection& to)
{
    sqlite3_backup* copying = sqlite3_backup_init(to.handle(), "main", from.handle(), "main");
    if (!copying)
        return std::unexpected(
            convert_sql_error(sqlite3_extended_errcode(to.handle()), sqlite3_errmsg(to.handle())));
    const int outcome = sqlite3_backup_step(copying, -1);
    sqlite3_backup_finish(copying); // undoes a copy that was not finished, and may call that a success
    if (outcome != SQLITE_DONE)
        return std::unexpected(convert_sql_error(outcome, sqlite3_errstr(outcome)));
    return {};
}

} // namespace

Result<std::string> check_backup_file(const std::filesystem::path& path)
{
    auto backup = TRY(Connection::open(path, SQLITE_OPEN_READONLY));
    const auto verdict = backup.value<std::string>("PRAGMA integrity_check(1)");
    if (verdict ? *verdict != "ok" : verdict.error().is_sql(SQLITE_CORRUPT))
        return invalid("El respaldo está dañado; elige otro.");
    TRY(verdict);
    const auto count = backup.value<std::int64_t>("SELECT COUNT(*) FROM sales");
    if (!count)
        return invalid("Ese archivo no es un respaldo de Tendora.");
    const auto last = backup.value<std::optional<std::string>>("SELECT MAX(created_at) FROM sales");
    return fmt::format("{} ventas; última venta: {}", *count,
                       last && *last ? timestamp_to_display(**last) : "ninguna");
}

Result<std::filesystem::path> restore_backup(Db& db, const User& user, const std::filesystem::path& backup,
                                             const std::filesystem::path& copies)
{
    if (!user.is_admin())
        return forbidden("cambiar la configuración");
    TRY(check_backup_file(backup));
    TRY(create_folders(copies));
    const std::filesystem::path copy = copies / fmt::format("antes_de_restaurar_{}.db", file_timestamp());

    // What may fail happens in memory first: the live data is replaced by a store that is complete, or not at all.
    auto source = TRY(Connection::open(backup, SQLITE_OPEN_READONLY));
    Db restored(TRY(Connection::open(":memory:", SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX)));
    TRY(copy_database(source, restored));
    TRY(migrate_schema(restored));
    std::vector<std::string> alerts;
    attach_alert_sink(restored, [&](const std::string& text) { alerts.push_back(text); });
    TRY(write_audit(restored, user.id, "restauracion", "Desde " + backup.string()));

    TRY(vacuum_into(db, copy));
    TRY(copy_database(restored, db));
    db.memory().forget();
    if (db.alert_sink)
        for (const std::string& text : alerts)
            db.alert_sink(text);
    return copy;
}

} // namespace tendora
