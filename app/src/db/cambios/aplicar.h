/// The till takes in what was changed on a second computer's copy.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

namespace tendora {

/// Applies a change list (lista.h) whole or not at all, in its own transaction; active administrators only. New
/// rows get the till's own ids. Where the till has changed the same value meanwhile, a stock takes both changes, a
/// setting stays the till's, and anything else refuses the list. Gives the names of its tables, sorted.
Result<std::vector<std::string>> apply_change_set(Db& db, const User& user, std::string_view changes);

} // namespace tendora
