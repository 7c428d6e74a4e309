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

/// One result for each folder; with `force`, the day's copy is made again. The web part's database is copied along
/// where there is one. Notes the outcome in the settings `respaldo_ultimo` and `respaldo_falla`.
std::vector<DailyBackupResult> run_daily_backups(Db& db, std::span<const std::string> folders, bool force,
                                                 const std::optional<std::filesystem::path>& web_database);

/// The folders that failed, each with its error; empty when none did.
std::string describe_backup_failures(std::span<const DailyBackupResult> results);

/// Returns the path of the copy. The folder is made if need be.
Result<std::filesystem::path> back_up_now(Db& db, std::string_view folder);

/// Written under another name, synced and moved: a file that was there stays until the new one is whole.
Result<void> make_backup_file(Db& db, const std::filesystem::path& target);

/// Keeps the 30 newest daily copies and, of the older ones, the first of each of 12 months.
Result<void> prune_daily_backups(const std::filesystem::path& folder);

/// Once in the store's life: switches the daily backups on and adds the cloud folders to the current ones. Returns
/// those it added; none when that was done before. Opens its own transaction.
Result<std::optional<std::vector<std::string>>>
enable_cloud_backups_once(Db& db, std::span<const std::string> current,
                          std::span<const std::filesystem::path> cloud_folders);

} // namespace tendora
