/// The way back from the recycle bin.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string>

namespace tendora {

/// Undoes one deletion, whole or not at all; administrators only, in its own transaction. A row whose number was
/// taken meanwhile gets a new one, and the rows that came back with it follow; a category's barcode or letter that
/// was taken stays with its new owner. Returns what the user should know of that ("El ticket 12 regresó con el
/// número 57."), or an empty text. Refused while what its rows belong to (a shift, ticket, layaway, customer or
/// category) was deleted after them: they would hang on nothing, or on whatever takes that number next.
Result<std::string> restore_from_trash(Db& db, const User& user, Id trash_id);

} // namespace tendora
