/// Backups as files: is this one sound, and put it in place of the shop's data.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <filesystem>
#include <string>

namespace tendora {

/// Writes the store to that path, however damaged: rows that SQLite cannot read stay in the copy's pages.
Result<void> write_backup_file(Db& db, const std::filesystem::path& path);

/// One line about the sales that the file holds: "812 ventas; última venta: 26/12/2026 19:04".
/// A backup of a newer layout than both the program's and the live store's is refused.
Result<std::string> check_backup_file(const std::filesystem::path& path, std::int64_t live_version = 0);

/// Replaces the whole live store by the backup, after copying it into `own_folder`, the "respaldos" beside it.
/// Returns that copy's path. From that copy on, others cannot write: what they had read is no longer there.
Result<std::filesystem::path> restore_backup(Db& db, const User& user, const std::filesystem::path& backup,
                                             const std::filesystem::path& own_folder);

} // namespace tendora
