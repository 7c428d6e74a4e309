/// A whole database at once: copied into another one, or as the bytes of its file.
#pragma once

#include "comun/sqlite.h"

namespace tendora {

/// Every page of the one becomes that of the other, in one transaction.
Result<void> copy_database(Connection& from, Connection& to);

Result<std::size_t> measure_image(Connection& database); ///< in bytes

/// The image of a new database that `fill` writes. Its pages go straight into the result, so they are in memory
/// only once; room that stays unused costs nothing. There is no journal: what fails cannot be rolled back.
Result<std::string> build_image(std::size_t most_bytes, const std::function<Result<void>(Connection&)>& fill);

/// SQLite cannot use an image in memory that is marked for the till's journal. Anything else is left as it is.
void mark_for_plain_journal(std::string& image);

bool is_database_image(std::string_view bytes); ///< by its header alone

} // namespace tendora
