#include "db/respaldos/respaldos.h"

#include "comun/archivos.h"
#include "comun/fechas.h"
#include "comun/imagen.h"
#include "comun/texto.h"
#include "db/base/abrir.h"
#include "db/base/bitacora.h"
#include "db/base/esquema.h"
#include "db/base/lecturas.h"
#include "db/respaldos/carpetas.h"
#include "db/respaldos/lista.h"
#include "db/respaldos/origen.h"

#include <fmt/format.h>
#include <sqlite3.h>

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <utility>
#include <vector>

namespace tendora {
namespace {

constexpr std::string_view not_a_backup = "Ese archivo no es un respaldo de Tendora.";

/// The live store cannot change the size of its pages: a backup with others is rewritten, by way of `scratch`.
Result<Db> load_into_memory(Db& backup, std::int64_t page_size, const std::filesystem::path& scratch)
{
    Db loaded(TRY(Connection::open(":memory:", SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX)));
    if (TRY(backup.value<std::int64_t>("PRAGMA page_size")) == page_size) {
        TRY(copy_database(backup, loaded));
        return loaded;
    }
    TRY(backup.run(fmt::format("PRAGMA page_size={}", page_size)));
    TRY(vacuum_into(backup, scratch, scratch));
    auto rewritten = open_database_for_reading(scratch);
    const Result<void> copied = rewritten ? copy_database(*rewritten, loaded) : std::unexpected(rewritten.error());
    (void)remove_file(scratch);
    TRY(copied);
    return loaded;
}

/// As they are, whatever is written on them.
Result<void> copy_pages(Db& db, const std::filesystem::path& path)
{
    TRY(create_empty_file(path, Access::OwnerOnly));
    {
        Connection copy = TRY(Connection::open(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX));
        TRY(copy.run_batch("PRAGMA journal_mode=OFF"));
        TRY(copy_database(db, copy));
    }
    // The first page says that the store has its journal beside it. The copy has none.
    constexpr std::streamoff journal_mark = 18;
    std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
    if (!file.seekp(journal_mark).write("\1\1", 2).flush())
        return file_error(EIO);
    return {};
}

} // namespace

Result<void> write_backup_file(Db& db, const std::filesystem::path& path)
{
    const Result<void> written = vacuum_into(db, path, path);
    if (written || written.error().kind != AppError::Kind::Sql)
        return written;
    // Damage shows in many ways, "disk is full" among them.
    Result<void> copied = copy_pages(db, path);
    if (!copied)
        (void)remove_file(path);
    return copied;
}

Result<std::string> check_backup_file(const std::filesystem::path& path, std::int64_t live_version)
{
    Result<Db> opened = open_backup(path);
    const Result<std::string> verdict =
        opened ? opened->value<std::string>("PRAGMA integrity_check(1)") : std::unexpected(opened.error());
    if (verdict ? *verdict != "ok" : verdict.error().is_sql(SQLITE_CORRUPT))
        return invalid("El respaldo está dañado; elige otro.");
    if (!verdict && verdict.error().is_sql(SQLITE_NOTADB))
        return invalid(std::string(not_a_backup));
    TRY(verdict);
    Db& backup = *opened;
    const auto count = backup.value<std::int64_t>("SELECT COUNT(*) FROM sales");
    if (!count)
        return invalid(std::string(not_a_backup));
    if (TRY(read_user_version(backup)) > std::max(schema_version, live_version))
        return invalid(
            "Ese respaldo es de una versión más nueva de Tendora. Actualiza el programa para restaurarlo.");
    const auto last = backup.value<std::optional<std::string>>("SELECT MAX(created_at) FROM sales");
    return fmt::format("{} ventas; última venta: {}", *count,
                       last && *last ? timestamp_to_display(**last) : "ninguna");
}

Result<std::filesystem::path> restore_backup(Db& db, const User& user, const std::filesystem::path& backup,
                                             const std::filesystem::path& own_folder)
{
    if (!user.is_admin())
        return forbidden("cambiar la configuración");
    const std::int64_t live_version = TRY(read_user_version(db));
    TRY(check_backup_file(backup, live_version));
    Db source = TRY(open_backup(backup));
    TRY(create_folders(own_folder));
    const std::filesystem::path copy = own_folder / fmt::format("{}{}.db", before_restore_prefix, file_timestamp());
    const std::filesystem::path draft = copy.string() + ".tmp";
    const FolderLock lock(own_folder); // a backup that runs elsewhere would remove the draft

    // What may fail happens in memory first: the live data is replaced by a store that is complete, or not at all.
    const auto page_size = TRY(db.value<std::int64_t>("PRAGMA page_size"));
    Db restored = TRY(load_into_memory(source, page_size, draft));
    TRY(migrate_schema(restored));
    TRY(follow_data_folder(restored, own_folder));
    std::vector<std::string> alerts;
    attach_alert_sink(restored, [&](const std::string& text) { alerts.push_back(text); });
    TRY(write_audit(restored, user.id, "restauracion", "Desde " + to_valid_utf8(backup.string())));

    // A sale made after the copy would be in no file.
    Db former = TRY(open_database_for_reading(db.file()));
    auto replacement = TRY(Replacement::begin(db, restored));
    TRY(write_backup_file(former, draft));
    TRY(move_into_place(draft, copy));
    TRY(replacement.finish());
    db.memory().forget();
    (void)db.hold_to_this_data();
    if (db.alert_sink)
        for (const std::string& text : alerts)
            db.alert_sink(text);
    return copy;
}

} // namespace tendora
