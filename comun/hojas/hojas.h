/// Spreadsheets and delimited text that the shop's staff choose for an import, as rows of texts.
#pragma once

#include "comun/error.h"

#include <filesystem>
#include <functional>
#include <span>
#include <string>
#include <vector>

namespace tendora {

/// Whether a row holds headings that the caller can make use of.
using HeadingTest = std::function<bool(std::span<const std::string>)>;

/// Reads a workbook (xlsx, xlsm, xlsb, xls, ods) or a delimited text (csv, txt, no extension): the first sheet with
/// headings that `knows` accepts, or else the first of all. Blank rows are left out, and so is what stands above
/// the headings: title rows of a single cell, and whatever precedes a row that `knows` accepts.
Result<std::vector<std::vector<std::string>>> read_spreadsheet_rows(const std::filesystem::path& path,
                                                                    const HeadingTest& knows = {});

bool has_spreadsheet_extension(const std::filesystem::path& path); ///< one of those seven, in any case

} // namespace tendora
