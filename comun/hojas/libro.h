/// The file formats of workbooks. Each has a file of its own; all give the cells of a sheet.
#pragma once

#include "comun/hojas/celda.h"

#include <memory>
#include <string_view>

namespace tendora::hojas {

class Workbook {
public:
    virtual ~Workbook() = default;

    virtual std::size_t sheet_count() const = 0;
    virtual Result<Rows> read_sheet(std::size_t index) = 0;
};

/// These open a file's bytes, which must outlive the workbook. An error's text is only the reason, as everywhere in
/// this namespace: whoever calls says what could not be done.
Result<std::unique_ptr<Workbook>> open_xlsx(std::string_view file); ///< and xlsm
Result<std::unique_ptr<Workbook>> open_xlsb(std::string_view file);
Result<std::unique_ptr<Workbook>> open_xls(std::string_view file);
Result<std::unique_ptr<Workbook>> open_ods(std::string_view file);

} // namespace tendora::hojas
