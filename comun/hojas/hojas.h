/// Spreadsheets and delimited text that the shop's staff choose for an import, as rows of texts.
#pragma once

#include "comun/error.h"

#include <filesystem>
#include <string>
#include <vector>

namespace tendora {

/// Reads the first sheet of a workbook (xlsx, xlsm, xlsb, xls, ods) or a delimited text (csv, txt, no extension).
/// Blank rows are left out, and so are title rows of a single cell above the headers.
Result<std::vector<std::vector<std::string>>> read_spreadsheet_rows(const std::filesystem::path& path);

bool has_spreadsheet_extension(const std::filesystem::path& path); ///< one of those seven, in any case

} // namespace tendora
