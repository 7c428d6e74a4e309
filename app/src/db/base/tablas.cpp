/*
 * Reads table and column names from SQLite's own schema, and wraps names and texts in quotes so
 * that they can be joined into a statement.
 */
#include "db/base/tablas.h"

#include <algorithm>

namespace tendora {
namespace {

std::string enclose(std::string_view text, char quote)
{
    std::string quoted(1, quote);
    // A quote inside the text is written twice, or it would end the quoted part early: `it's`
    // becomes `'it''s'`.
    for (const char letter : text)
        quoted.append(letter == quote ? 2 : 1, letter);
    return quoted + quote;
}

} // namespace

Result<std::vector<std::string>> list_main_tables(Db& db)
{
    return db.values<std::string>(
        "SELECT name FROM main.sqlite_master WHERE type='table' AND name NOT LIKE 'sqlite_%'");
}

Result<std::vector<StoredColumn>> list_table_columns(Db& db, std::string_view table)
{
    // `pk` is a column's place in the key, counted from 1, so `pk>0` marks each column of a
    // compound key.
    return db.rows(
        "SELECT name, pk>0 FROM pragma_table_info(?1) ORDER BY cid",
        [](const Row& row) { return StoredColumn{row.text(0), row.flag(1)}; }, table);
}

bool is_plain_sql_name(std::string_view name)
{
    return std::ranges::all_of(name, [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
    });
}

std::string quote_name(std::string_view name)
{
    return enclose(name, '"');
}

std::string quote_text(std::string_view text)
{
    return enclose(text, '\'');
}

} // namespace tendora
