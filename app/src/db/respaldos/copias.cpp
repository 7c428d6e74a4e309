/*
 * Writes copies of the store into backup folders and clears out old ones. Every copy takes the
 * same way: under the folder's lock a draft is written beside the target, checked, and only then
 * moved into place. The daily run does this folder by folder, so that one failure doesn't stop the
 * rest; before it replaces a day's copy it looks whether that file holds data this store lacks,
 * and sets it aside if so. Pruning comes after a successful copy. The outcome goes into settings,
 * which the next run reads to decide what to make again.
 */
#include "db/respaldos/copias.h"

#include "comun/archivos.h"
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/base/abrir.h"
#include "db/base/ajustes.h"
#include "db/base/bitacora.h"
#include "db/respaldos/carpetas.h"
#include "db/respaldos/lista.h"
#include "db/respaldos/origen.h"
#include "db/respaldos/rescate.h"
#include "db/respaldos/respaldos.h"

#include <fmt/format.h>
#include <sqlite3.h>

#include <algorithm>
#include <cerrno>
#include <limits>
#include <map>
#include <ranges>

namespace tendora {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view web_folder = "pagina-celular";
constexpr std::string_view other_data_setting = "respaldo_otros_datos";

// A draft is a backup's name with an ending added: "tendora_2026-03-01.db.tmp" counts, as does
// SQLite's journal beside it, but "carta.db.tmp" doesn't, because "carta.db" is no backup name.
// Files of other programs are thus left alone.
bool is_draft_name(std::string_view name)
{
    for (const std::string_view ending : {".tmp", ".tmp-journal"})
        if (name.ends_with(ending))
            return is_backup_name(name.substr(0, name.size() - ending.size()));
    return false;
}

/// What copies left behind that were cut off. One that is being written holds the folder's lock.
void remove_stale_drafts(const fs::path& folder)
{
    const FolderLock lock(folder);
    for (const std::string& name : list_file_names(folder).value_or(std::vector<std::string>{}))
        if (is_draft_name(name))
            (void)remove_file(folder / name);
}

Result<void> back_up_web_database(const fs::path& database, const fs::path& folder, const std::string& name)
{
    std::error_code unreadable;
    // No web database is no failure, and no folder is made for it.
    if (!fs::is_regular_file(database, unreadable))
        return {};
    TRY(create_folders(folder));
    Db web = TRY(open_database_for_reading(database));
    {
        const FolderLock lock(folder);
        TRY(vacuum_into(web, folder / name, (folder / name).replace_extension("db.tmp"))); // nobody restores it
    }
    return prune_daily_backups(folder, name);
}

/// Whether `later` is what became of `earlier`: the audit log only grows, and what is deleted lies in the bin.
Result<bool> grew_out_of(Db& later, Db& earlier)
{
    // The newest entry is enough to compare, since a log that only grows and has this one has
    // those before it. The id alone would not do: two stores both count from 1.
    const auto last_entry =
        TRY(earlier.maybe_row("SELECT id,at,action,detail FROM audit ORDER BY id DESC LIMIT 1", [](const Row& row) {
            return std::vector{row.value(0), row.value(1), row.value(2), row.value(3)};
        }));
    if (last_entry && !TRY(later.value<bool>("SELECT EXISTS(SELECT 1 FROM audit WHERE id=?1 AND at=?2 AND action=?3"
                                             " AND detail=?4)",
                                             *last_entry)))
        return false;
    // Sales and movements are looked up by their moment, in the table or among the deleted rows. A
    // backup with no entries, sales or movements passes as an earlier state of any store.
    for (const std::string_view table : {"sales", "movements"}) {
        const auto last_made = TRY(earlier.maybe_value<std::string>(
            fmt::format("SELECT created_at FROM {} ORDER BY id DESC LIMIT 1", table)));
        if (last_made && !TRY(later.value<bool>(fmt::format("SELECT EXISTS(SELECT 1 FROM {} WHERE created_at=?1) OR"
                                                            " EXISTS(SELECT 1 FROM trash_rows WHERE tbl=?2"
                                                            "  AND col='created_at' AND val=?1)",
                                                            table),
                                                *last_made, table)))
            return false;
    }
    return true;
}

/// Also what a restore has replaced since, in the folder that keeps a copy of it.
Result<bool> holds_all_of(Db& db, const fs::path& folder, Db& backup)
{
    if (TRY(grew_out_of(db, backup)))
        return true;
    for (const std::string& name : list_file_names(folder).value_or(std::vector<std::string>{})) {
        if (!name.starts_with(before_restore_prefix) || !is_backup_name(name))
            continue;
        // A former copy that can't be opened or compared is passed over; it just can't vouch for
        // the backup.
        auto former = open_database_for_reading(folder / name);
        if (former && grew_out_of(*former, backup).value_or(false))
            return true;
    }
    return false;
}

/// The new copy, which is sound, but not in its place yet. Needs the folder's lock.
Result<fs::path> write_draft(Db& db, const fs::path& target)
{
    const std::int64_t version = TRY(read_user_version(db));
    // Turns "x.db" into "x.db.tmp", the form that is_draft_name recognises. With another ending,
    // drafts that were cut off would stay in the folder for good.
    fs::path draft = fs::path(target).replace_extension("db.tmp");
    const Result<void> written = write_backup_file(db, draft);
    if (!written && written.error().is_sql(SQLITE_FULL))
        return invalid("No hay espacio para el respaldo. Libera espacio en esa memoria o disco.");
    if (!written && written.error().kind == AppError::Kind::File)
        return invalid("No se pudo escribir en la carpeta de respaldo: " + written.error().text);
    TRY(written);
    const Result<std::string> sound = check_backup_file(draft, version);
    if (sound)
        return draft;
    // Done before the kind of error is looked at, so the rejected draft is set aside whatever the
    // check failed on, and the file at `target` stays untouched.
    TRY(move_into_place(draft, fs::path(target).replace_filename(damaged_backup)));
    if (sound.error().kind == AppError::Kind::Invalid)
        return std::unexpected(explain_damaged_copy(db));
    return std::unexpected(sound.error());
}

/// Where two tills share a folder, each cut of the one keeps the other's copy: the newest holds what those before
/// it held, and they would fill the cloud.
void remove_earlier_states(const fs::path& kept)
{
    auto newest = open_database_for_reading(kept);
    for (const std::string& name : list_file_names(kept.parent_path()).value_or(std::vector<std::string>{})) {
        const fs::path file = kept.parent_path() / name;
        // If the newest copy can't be opened, nothing is removed, for then nothing proves that the
        // others are contained in it.
        if (!newest || file == kept || !name.starts_with(other_data_prefix) || !is_backup_name(name))
            continue;
        auto earlier = open_database_for_reading(file);
        if (earlier && grew_out_of(*newest, *earlier).value_or(false))
            (void)remove_file(file);
    }
}

// Clears the way for the day's new copy; call it with the folder's lock held. The file in the way
// may be overwritten if its data is in this store or in a copy made before a restore, or if it is
// no restorable backup. In any other case it is renamed, also when it could not be read at all: in
// doubt it is kept.
Result<void> keep_other_data(Db& db, const fs::path& copy)
{
    std::error_code unreadable;
    if (!fs::exists(copy, unreadable))
        return {};
    auto backup = open_database_for_reading(copy);
    if (backup && holds_all_of(db, copy.parent_path(), *backup).value_or(false))
        return {};
    const auto content = check_backup_file(copy, std::numeric_limits<std::int64_t>::max());
    if (!content && content.error().kind == AppError::Kind::Invalid) // nothing that could be restored
        return {};
    // Whoever restores is told at once where the former data lies.
    const bool is_known = backup && holds_all_of(db, own_backup_folder(db), *backup).value_or(false);
    const fs::path kept = copy.parent_path() / fmt::format("{}{}.db", other_data_prefix, file_timestamp());
    TRY(move_into_place(copy, kept));
    if (content)
        remove_earlier_states(kept);
    auto tx = TRY(Transaction::begin(db));
    // Data that a restore replaced here lies in the store's own folder already, so it raises no
    // new notice; an older notice stays as it is.
    if (!is_known)
        TRY(set_setting(db, other_data_setting, content.value_or("no se pudo leer")));
    TRY(write_audit(db, std::nullopt, "respaldos",
                    "Se conservó un respaldo con otros datos: " + to_valid_utf8(kept.string())));
    return tx.commit();
}

Result<void> replace_days_copy(Db& db, const fs::path& copy)
{
    // Held from the draft to the last move, so that no other program sharing the folder can put
    // its own copy there between the comparison and the replacement.
    const FolderLock lock(copy.parent_path());
    const fs::path draft = TRY(write_draft(db, copy));
    TRY(keep_other_data(db, copy)); // not earlier: damaged data would pass for other data
    return move_into_place(draft, copy);
}

/// Where an unplugged memory stick would be, nobody may make a folder. The error is a reason, to stand behind a
/// colon.
Result<void> reach_folder(const fs::path& folder)
{
    const Result<void> reached = create_folders(folder);
    if (reached)
        return {};
    const bool is_unplugged = reached.error() == file_error(EACCES).error() && lies_on_system_disk(folder);
    return invalid(is_unplugged ? "conecta la memoria o el disco en que está." : reached.error().text);
}

Result<bool> back_up_into_folder(Db& db, const fs::path& folder, const std::string& name, bool force,
                                 const std::optional<fs::path>& web_database)
{
    TRY(reach_folder(folder));
    // Before the test for the day's copy, so that leftovers go even on a run that writes nothing.
    remove_stale_drafts(folder);
    remove_stale_drafts(folder / web_folder);
    std::error_code unreadable;
    if (!force && fs::exists(folder / name, unreadable))
        return false;
    TRY(replace_days_copy(db, folder / name));
    // Reached only when the new copy is in place: a store that can't be copied any more must not
    // cost the folder its old backups.
    TRY(prune_daily_backups(folder, name));
    if (web_database) // it holds nothing of the books: no reason to alarm anybody
        (void)back_up_web_database(*web_database, folder / web_folder, name);
    return true;
}

Result<void> note_outcome(Db& db, std::span<const DailyBackupResult> results)
{
    auto tx = TRY(Transaction::begin(db));
    // A failed result never equals true, and neither does a copy that was there already, so the
    // time moves on only when a copy was written. The failures below are written on every run,
    // which clears them once all is well.
    if (std::ranges::any_of(results, [](const DailyBackupResult& result) { return result.made == true; }))
        TRY(set_setting(db, "respaldo_ultimo", now_timestamp()));
    TRY(set_setting(db, "respaldo_falla", describe_backup_failures(results)));
    return tx.commit();
}

} // namespace

std::vector<DailyBackupResult> run_daily_backups(Db& db, std::span<const std::string> folders, bool force,
                                                 const std::optional<fs::path>& web_database)
{
    const std::string name = fmt::format("{}{}.db", daily_backup_prefix, today_text());
    // Read before the loop, since note_outcome overwrites it at the end.
    const Result<std::string> failures = get_setting(db, "respaldo_falla");
    std::vector<DailyBackupResult> results;
    for (const std::string& folder : folders) {
        // Looks for the "folder: " that describe_backup_failures writes, so the two must change
        // together. If "/usb: ..." is noted, /usb gets a new copy even though one of today is
        // there. When the setting can't be read, every folder counts as failed.
        const bool failed = !failures || failures->contains(folder + ": ");
        results.push_back({folder, back_up_into_folder(db, folder, name, force || failed, web_database)});
    }
    (void)note_outcome(db, results); // the copies are good without it
    return results;
}

Result<std::string> read_other_data(Db& db)
{
    return get_setting(db, other_data_setting, "");
}

Result<void> forget_other_data(Db& db)
{
    return set_setting(db, other_data_setting, "");
}

std::string describe_backup_failures(std::span<const DailyBackupResult> results)
{
    std::vector<std::string> failures;
    for (const auto& [folder, made] : results)
        if (!made)
            failures.push_back(fmt::format("{}: {}", folder, display_app_error(made.error())));
    return to_valid_utf8(join(failures, "; "));
}

Result<fs::path> back_up_now(Db& db, std::string_view folder)
{
    const fs::path chosen = trim(folder);
    if (chosen.empty())
        return invalid("Escribe una carpeta de respaldo.");
    TRY(check_whole_path(chosen.string()));
    if (const auto reached = reach_folder(chosen); !reached)
        return invalid("No se pudo crear la carpeta de respaldo: " + reached.error().text);
    remove_stale_drafts(chosen);
    // The name carries the time as well as the day, so a later copy by hand stands beside the
    // earlier one. The daily pruning leaves these names alone.
    const fs::path target = chosen / fmt::format("{}{}.db", manual_backup_prefix, file_timestamp());
    TRY(make_backup_file(db, target));
    return target;
}

// Unlike the daily run, this doesn't ask what data a file already at `target` holds.
Result<void> make_backup_file(Db& db, const fs::path& target)
{
    const FolderLock lock(target.parent_path()); // or two programs would move each other's half-written file
    const fs::path draft = TRY(write_draft(db, target));
    return move_into_place(draft, target);
}

Result<void> prune_daily_backups(const fs::path& folder, std::string_view written)
{
    constexpr std::size_t days_kept = 30;
    constexpr std::size_t months_kept = 12;
    const std::vector<std::string> names = TRY(list_file_names(folder));
    // Days written as year-month-day sort as text just as they do as dates. Files with any other
    // kind of name never get in here and so are never removed.
    std::map<std::string, std::string, std::greater<>> newest_first;
    for (const std::string& name : names)
        if (const auto day = parse_daily_backup_name(name))
            newest_first.emplace(*day, name);

    std::map<std::string, std::vector<std::string>, std::greater<>> older_by_month;
    for (const auto& [day, name] : newest_first | std::views::drop(days_kept))
        older_by_month[day.substr(0, 7)].push_back(name);
    std::size_t months = 0;
    // Both the months and the days in each run from new to old, so pop_back spares the earliest
    // day present. With a copy for each of 500 days up to 2026-03-05, the 30 newest reach back to
    // 2026-02-04; 2026-02-01 is then kept for February, and so on back to 2025-03-01. Older months
    // lose all their copies.
    for (auto& [month, of_month] : older_by_month) {
        if (++months <= months_kept)
            of_month.pop_back();
        for (const std::string& name : of_month)
            if (name != written)
                (void)remove_file(folder / name);
    }
    return {};
}

Result<std::optional<std::vector<std::string>>>
enable_cloud_backups_once(Db& db, std::span<const std::string> current, std::span<const fs::path> cloud_folders)
{
    // Nothing is returned only when this was done before; an empty list means that it was done
    // just now and every cloud folder was listed already.
    if (TRY(is_setting_on(db, "respaldos_v2")))
        return std::nullopt;
    std::vector<std::string> folders(current.begin(), current.end());
    std::vector<std::string> added;
    for (const std::string& cloud : collect_folder_texts(cloud_folders))
        if (!has_folder(folders, cloud)) {
            // Also added to the list being searched, so that a cloud folder given twice goes in
            // once.
            folders.push_back(cloud);
            added.push_back(cloud);
        }
    const std::string text = to_valid_utf8(join(folders, ";"));

    auto tx = TRY(Transaction::begin(db));
    TRY(set_setting(db, "auto_backup", "1"));
    TRY(set_setting(db, "backup_dirs", text));
    // The mark is set together with the settings it stands for: if one of the writes fails, none
    // holds and the next call tries again.
    TRY(set_setting(db, "respaldos_v2", "1"));
    TRY(write_audit(db, std::nullopt, "respaldos", "Respaldos diarios encendidos en: " + text));
    TRY(tx.commit());
    return added;
}

} // namespace tendora
