/// Reads a MySQL dump as far as the import needs it: the columns and rows of four tables. Nothing in it is run.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

using DumpRow = std::vector<std::optional<std::string>>; ///< none: NULL

struct DumpTable {
    std::vector<std::string> columns;
    std::vector<DumpRow> rows; ///< may be longer or shorter than `columns`

    bool operator==(const DumpTable&) const = default;
};

/// By name: "cliente", "venta", "abono", "c_forma_pago".
using DumpTables = std::map<std::string, DumpTable, std::less<>>;

/// Never fails: what it does not understand is passed over.
DumpTables parse_sql_dump(std::string_view text);

/// Whatever the case of the column's name. Empty for NULL and for what is missing.
std::string_view dump_cell(const DumpTable& table, const DumpRow& row, std::string_view column);

/// The place just behind the first `keyword`, which is given in small letters and found in any case.
std::optional<std::size_t> find_end_of_keyword(std::string_view text, std::string_view keyword);

} // namespace tendora
