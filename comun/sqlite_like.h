/// LIKE, for which case, accents and quotes don't matter (SQLite's own knows only A to Z), and `digits(phone)`.
#pragma once

struct sqlite3;

namespace tendora {

/// From now on that connection's LIKE compares in the search form (`to_search_form`), and it has `digits(text)` for
/// the phones: imported ones may hold blanks and dashes, which no search has (`like_pattern`).
void compare_as_searched(sqlite3* database);

} // namespace tendora
