/// Number formats: whether a number of a workbook is an amount, a date or a length of time is decided by them
/// alone.
#pragma once

#include "comun/hojas/celda.h"

#include <cstdint>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace tendora::hojas {

enum class NumberKind {
    Number,
    Date,
    Duration, ///< a time without a date
};

NumberKind classify_format_code(std::string_view code); ///< "dd/mm/yyyy", "#,##0.00", "[h]:mm"

/// The number formats of one workbook and the cell styles that use them.
class NumberFormats {
public:
    bool counts_from_1904 = false;

    void define(std::uint32_t format, std::string_view code) { m_kinds[format] = classify_format_code(code); }
    void add_style(std::uint32_t format) { m_styles.push_back(format); }
    Cell to_cell(double number, std::size_t style) const;

private:
    NumberKind kind_of(std::uint32_t format) const;

    std::unordered_map<std::uint32_t, NumberKind> m_kinds;
    std::vector<std::uint32_t> m_styles;
};

} // namespace tendora::hojas
