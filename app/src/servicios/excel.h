/// Writing Excel workbooks.
#pragma once

#include "comun/dinero.h"
#include "comun/error.h"

#include <filesystem>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <variant>

namespace tendora {

/// Built in memory, sheet after sheet and row after row. The first thing that the writer refuses is what `save`
/// answers.
class ExcelWorkbook {
public:
    struct Money {
        Cents cents = 0;
    };
    /// Any text will do. It stays a text, also when it begins with "="; an empty one leaves its cell empty.
    using Cell = std::variant<std::string_view, std::int64_t, Money>;

    ExcelWorkbook();
    ~ExcelWorkbook();

    /// `widths` in characters, from the first column on; a column that holds something longer is wider.
    void add_sheet(const std::string& name, std::initializer_list<std::size_t> widths = {});
    void add_header(std::initializer_list<std::string_view> titles); ///< a bold row
    void add_row(std::initializer_list<Cell> cells);

    /// Replaces a file of that name, whole or not at all.
    Result<void> save(const std::filesystem::path& path) &&;

private:
    struct Writer;
    std::unique_ptr<Writer> m_writer;
};

} // namespace tendora
