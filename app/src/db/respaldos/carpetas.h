/// The folders that the backups go to, as the shop's settings name them.
#pragma once

#include "db/base/db.h"

#include <filesystem>
#include <string_view>

namespace tendora {

/// A name without its whole path would make a folder somewhere on the till's own disk.
Result<void> check_whole_path(std::string_view folder);

/// The "respaldos" beside the store, where the copies made before a restore always go.
std::filesystem::path own_backup_folder(const Db& db);

/// `own_folder` is the "respaldos" beside the store. Among the store's backup folders it follows the store to
/// another place or computer: the setting `respaldos_propios` notes how it is written there. Returns whether that
/// list was changed. Only for the till; opens its own transaction.
Result<bool> follow_data_folder(Db& db, const std::filesystem::path& own_folder);

} // namespace tendora
