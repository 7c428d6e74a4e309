/// The cells of a sheet: their kinds, the text that each becomes, and the grid that they fill.
#pragma once

#include "comun/error.h"

#include <cstddef>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace tendora::hojas {

using Rows = std::vector<std::vector<std::string>>;

inline constexpr std::size_t max_cells = 10'000'000;

/// Days since 30 December 1899, the time of day as their fraction.
struct Moment {
    double serial = 0;
    bool is_duration = false; ///< also a time of day without a date
};

/// A date and time as ISO 8601 writes it.
struct IsoMoment {
    std::string text;
};

/// Errors ("#N/A") are texts.
using Cell = std::variant<std::monostate, std::string, double, bool, Moment, IsoMoment>;

std::string spreadsheet_cell_text(const Cell& cell);

/// The whole text as a number: "-12.5", "1E+3", also "inf" and "nan".
std::optional<double> parse_number(std::string_view text);

/// The two reasons why a workbook cannot be read.
std::unexpected<AppError> damaged();
std::unexpected<AppError> too_large();

/// The texts of an Excel workbook, which its cells name by their place in the list.
class SharedStrings {
public:
    Result<void> add(std::string text);

    /// A text that is not there fails: a blank in its place would lose a name unseen.
    Result<Cell> at(std::size_t index) const;

private:
    std::vector<std::string> m_texts;
};

/// Collects cells in any order. Damaged or hostile files may name cells that lie billions apart: every call fails
/// before that costs memory.
class Grid {
public:
    Result<void> set(std::size_t row, std::size_t column, const Cell& cell)
    {
        return fill(row, column, 1, 1, cell);
    }

    /// Repeats a cell over a rectangle.
    Result<void> fill(std::size_t row, std::size_t column, std::size_t height, std::size_t width, const Cell& cell);

    /// The smallest rectangle that holds every filled cell, without its blank rows.
    Result<Rows> take_rows() &&;

private:
    Result<void> set_text(std::size_t row, std::size_t column, const std::string& text);
    Result<void> count_text(std::size_t size);

    std::map<std::size_t, std::vector<std::string>> m_rows;
    std::size_t m_cell_count = 0;
    std::size_t m_text_size = 0;
};

} // namespace tendora::hojas
