/// LIKE, for which neither case nor accents matter. SQLite's own knows only A to Z.
#pragma once

struct sqlite3;

namespace tendora {

/// From now on that connection's LIKE compares in the search form (`to_search_form`).
void compare_as_searched(sqlite3* database);

} // namespace tendora
