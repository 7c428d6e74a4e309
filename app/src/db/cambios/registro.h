/// A received copy remembers what is changed on it, until the till has been told. What only the till may change
/// fails on it with `only_at_the_till`. A change that is rolled back is not remembered.
#pragma once

#include "db/base/ajustes.h"
#include "db/base/db.h"

#include <string>
#include <vector>

namespace tendora {

Result<void> install_change_log(Db& db); ///< for `open_received_copy`

// On a store that is no received copy, the log is always empty.

bool has_pending_changes(Db& db);              ///< false also when that cannot be read
Result<std::string> export_change_log(Db& db); ///< as a change list (lista.h); the log stays
Result<void> clear_change_log(Db& db);

Result<std::vector<std::string>> list_changed_tables(Db& db); ///< each once, by name
Result<SettingPairs> list_changed_settings(Db& db);           ///< with their new values; the last one holds

/// For changes that the till did not take: the copy is again as it was before them, and the log empty. Opens its
/// own transaction.
Result<void> undo_logged_changes(Db& db);

/// The same in the caller's transaction, which may be dropped again: a look at what was there before.
Result<void> take_back_logged_changes(Db& db);

} // namespace tendora
