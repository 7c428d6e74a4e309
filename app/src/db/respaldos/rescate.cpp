/*
 * Finds a way back when the till's data or a copy of it is damaged, and readies a store file
 * before it is opened. The advice rests on a search through the backups that stops at the first
 * one to pass a full check. For a damaged copy the live data is examined first, since that decides
 * whether the target disk or the till is to blame.
 */
#include "db/respaldos/rescate.h"

#include "comun/archivos.h"
#include "comun/fechas.h"
#include "db/respaldos/carpetas.h"
#include "db/respaldos/lista.h"
#include "db/respaldos/origen.h"
#include "db/respaldos/respaldos.h"

#include <fmt/format.h>
#include <sqlite3.h>

#include <algorithm>

namespace tendora {
namespace {

namespace fs = std::filesystem;

/// The newest backup in that folder which could be restored: "tendora_2026-03-05.db (812 ventas; …)". Slow.
std::optional<std::string> find_sound_backup(const fs::path& folder)
{
    const std::string folders[]{folder.string()};
    // The list is newest first, so the first backup that passes is the newest sound one. The place
    // is not used here and stays empty.
    for (const BackupEntry& backup : list_backups(folders, [](const fs::path&) { return ""; })) {
        const std::string name = backup.path.filename().string();
        if (name.starts_with(other_data_prefix))
            continue;
        // Without a live version the limit is the program's own schema version, so a backup of a
        // newer layout is passed over.
        if (const Result<std::string> content = check_backup_file(backup.path))
            return fmt::format("{} ({})", name, *content);
    }
    return std::nullopt;
}

} // namespace

bool is_damage(const AppError& error)
{
    return error.is_sql(SQLITE_CORRUPT) || error.is_sql(SQLITE_NOTADB);
}

bool holds_backups(const fs::path& folder)
{
    const auto names = list_file_names(folder);
    // Names suffice here, which keeps this quick; a folder that cannot be listed counts as holding
    // none.
    return names && std::ranges::any_of(*names, is_backup_name);
}

std::string describe_way_back(const fs::path& data_dir)
{
    const fs::path folder = data_dir / "respaldos";
    const std::optional<std::string> backup = find_sound_backup(folder);
    if (!backup)
        return "Cierra el programa y avisa.";
    return fmt::format("En {} hay un respaldo bueno: {}.\n\nPara restaurarlo:\n1. Cierra el programa.\n"
                       "2. Mueve a otra carpeta los archivos de {} que empiezan con «tendora.db».\n"
                       "3. Copia ahí el respaldo y ponle el nombre «tendora.db».",
                       folder.string(), *backup, data_dir.string());
}

AppError explain_damaged_copy(Db& db)
{
    const auto verdict = db.value<std::string>("PRAGMA integrity_check(1)");
    // Damage shows either as a text other than "ok" or as an error of the check itself. An error
    // of another kind, such as a locked store, proves nothing: the message then leaves out that
    // the data is fine.
    const bool is_damaged = verdict ? *verdict != "ok" : is_damage(verdict.error());
    if (!is_damaged)
        return make_invalid_error(
            fmt::format("La copia salió dañada y no serviría para restaurar.{}",
                        verdict ? " Los datos de la caja están bien: revisa esa memoria o disco." : ""));
    const fs::path folder = own_backup_folder(db);
    const std::optional<std::string> backup = find_sound_backup(folder);
    if (!backup)
        return make_invalid_error(fmt::format("{}. Avisa antes de seguir vendiendo.", data_is_damaged));
    return make_invalid_error(
        fmt::format("{}. En {} hay un respaldo bueno: {}. Restáuralo en Configuración > Respaldos.",
                    data_is_damaged, folder.string(), *backup));
}

void prepare_store_file(const fs::path& store)
{
    std::error_code ignored;
    // The empty ending stands for the store itself. A missing journal just sets the ignored error.
    for (const char* ending : {"", "-wal", "-shm"})
        fs::permissions(store.string() + ending, fs::perms::owner_read | fs::perms::owner_write,
                        fs::perm_options::add, ignored);
    const fs::path journal = store.string() + "-wal";
    // A store marked Plain keeps nothing in a "-wal", so one beside it comes from other data. It
    // is renamed with a timestamp instead of deleted. With Beside the journal may hold the store's
    // newest sales and must stay.
    if (fs::exists(journal, ignored) && journal_of(store) == Journal::Plain)
        (void)move_into_place(journal, fmt::format("{}-wal.{}", store.string(), file_timestamp()));
}

} // namespace tendora
