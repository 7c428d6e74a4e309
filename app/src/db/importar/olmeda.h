/// The backups (.olm) of Olmeda, another point-of-sale program: its customers, what they owe, and open layaways.
#pragma once

#include "db/importar/importar.h"
#include "db/importar/volcado.h"

#include <filesystem>
#include <string>
#include <string_view>

namespace tendora {

bool is_olmeda_backup(const std::filesystem::path& path); ///< by its extension, in any case

/// Administrators only. Customers and layaways are a transaction each: when the layaways fail, the customers stay.
/// Returns the summary for the user.
Result<std::string> import_olmeda_backup(Db& db, const User& user, const std::filesystem::path& path);

// -- its steps

/// The SQL dump as UTF-8, out of a file that is an archive or the dump itself.
Result<std::string> read_olmeda_container(std::string_view bytes);

struct OlmedaSheets {
    ImportSheet customers;
    ImportSheet layaways;
};

Result<OlmedaSheets> map_olmeda_tables(const DumpTables& tables);

} // namespace tendora
