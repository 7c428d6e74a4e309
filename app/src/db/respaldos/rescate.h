/// When the till's own data is damaged: whether it is, and the way back to a good backup. README.md tells the same.
#pragma once

#include "comun/error.h"
#include "db/base/db.h"

#include <filesystem>
#include <string>

namespace tendora {

bool is_damage(const AppError& error); ///< of the store's file, not of its disk or its permissions

bool holds_backups(const std::filesystem::path& folder); ///< also when none of them is good any more

/// How a good backup is put in the place of a store that cannot be opened; asks to call for help when there is
/// none.
std::string describe_way_back(const std::filesystem::path& data_dir);

/// Why a copy came out damaged. A bad memory stick does that to sound data, so the data is checked first.
AppError explain_damaged_copy(Db& db);
inline constexpr std::string_view data_is_damaged = "Los datos de la caja están dañados";

/// For a store that somebody may have put in place by hand: lets it be written, though it came from a
/// write-protected disk, and sets a journal aside that belongs to the data before it. SQLite would mix the two.
void prepare_store_file(const std::filesystem::path& store);

} // namespace tendora
