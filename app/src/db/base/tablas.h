/// For the few statements whose tables and columns are not known when the code is written.
#pragma once

#include "db/base/db.h"

namespace tendora {

struct StoredColumn {
    std::string name;
    bool is_key = false;
};

Result<std::vector<std::string>> list_main_tables(Db& db); ///< without SQLite's own

/// In their order; none for a table that is not there. SQLite finds the table whatever the case of its letters.
Result<std::vector<StoredColumn>> list_table_columns(Db& db, std::string_view table);

bool is_plain_sql_name(std::string_view name); ///< only ASCII letters, digits and "_"

std::string quote_name(std::string_view name);
std::string quote_text(std::string_view text); ///< for triggers, which take no bound values

} // namespace tendora
