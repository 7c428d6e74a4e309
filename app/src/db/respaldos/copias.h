/// Making backups: every day's copy in each folder, and one by hand. Slow: see servicios/respaldo.h.
#pragma once

#include "db/base/db.h"

#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct DailyBackupResult {
    std::string folder;
    Result<bool> made; ///< false: the day's copy was there already
};

/// One result for each folder; with `force`, or where the last run failed, the day's copy is made again. The web
/// part's database is copied along where there is one. Notes the outcome in the settings `respaldo_ultimo` and
/// `respaldo_falla`. A day's copy that is no earlier state of this store, as after a restore or when a new computer
/// takes over the cloud folder of the old one, is kept as `other_data_prefix` (lista.h) until a later state of the
/// same data is. Of data that no restore has replaced here, `respaldo_otros_datos` says what it holds until
/// `forget_other_data`.
std::vector<DailyBackupResult> run_daily_backups(Db& db, std::span<const std::string> folders, bool force,
                                                 const std::optional<std::filesystem::path>& web_database);

Result<std::string> read_other_data(Db& db); ///< "420 ventas; última venta: …", or nothing
Result<void> forget_other_data(Db& db);

/// The folders that failed, each with its error; empty when none did.
std::string describe_backup_failures(std::span<const DailyBackupResult> results);

/// Returns the path of the copy. The folder is made if need be.
Result<std::filesystem::path> back_up_now(Db& db, std::string_view folder);

/// Written under another name, then checked as a restore would: a file that was there stays until the new one is
/// whole and sound. One that is not may still hold the newest sales, and is kept as `damaged_backup`.
Result<void> make_backup_file(Db& db, const std::filesystem::path& target);

inline constexpr std::string_view damaged_backup = "tendora_no_restaurable.db"; ///< the newest such one

/// Keeps the 30 newest daily copies and, of the older ones, the first of each of 12 months. The one that was just
/// `written` stays in any case: with the clock far back it looks like the oldest.
Result<void> prune_daily_backups(const std::filesystem::path& folder, std::string_view written);

/// Once in the store's life: switches the daily backups on and adds the cloud folders to the current ones. Returns
/// those it added; none when that was done before. Opens its own transaction.
Result<std::optional<std::vector<std::string>>>
enable_cloud_backups_once(Db& db, std::span<const std::string> current,
                          std::span<const std::filesystem::path> cloud_folders);

} // namespace tendora
