/// Brings in what the shop kept elsewhere: customers with their debts, layaways, a price list. An import only adds,
/// and what is there already is recognised and left alone.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace tendora {

enum class ImportKind : std::uint8_t {
    Customers = 0,
    Layaways = 1,
    Catalogue = 2,
    Detect = 255, ///< by the words of the header
};

/// Rows of any length, the header first: what `read_spreadsheet_rows` gives.
using ImportSheet = std::vector<std::vector<std::string>>;

/// Every row below the header is counted once.
struct ImportResult {
    ImportKind kind = ImportKind::Customers; ///< never `Detect`
    std::uint64_t created = 0;
    std::uint64_t updated = 0; ///< known customers, or categories made by an earlier row, that got something added
    std::uint64_t unchanged = 0;
    std::uint64_t skipped = 0;
    std::uint64_t sharing_phone = 0;  ///< new customers whose phone is also another's
    std::uint64_t debts_left_out = 0; ///< their customers had an account already

    bool operator==(const ImportResult&) const = default;
};

/// Whether a sheet of that kind can begin with this row.
bool is_import_header(std::span<const std::string> row, ImportKind kind);

bool tells_debts(std::span<const std::string> header); ///< of customers

/// Administrators only. Opens its own transaction: the whole sheet and its one audit row, or nothing.
/// A row that cannot be used is skipped, never an error.
Result<ImportResult> import_sheet_rows(Db& db, const User& user, const ImportSheet& rows, ImportKind kind);

/// Closes a list of what was imported: empty when no debt was left out.
std::string count_debts_left_out(const ImportResult& customers);

/// "Nada se duplicó ni se borró.", unless customers share a phone: they may be one.
std::string describe_doubles(std::uint64_t sharing_phone);

} // namespace tendora
