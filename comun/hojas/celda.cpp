/*
 * Turns typed cells into display text and gathers them in a sparse grid that becomes a dense
 * table. Grid::fill converts and repairs a cell once, then set_text stores the result at each
 * place of the rectangle. Cells and bytes are counted against fixed limits along the way, so an
 * error ends the reading before the memory is spent. Once all cells are in, take_rows crops the
 * grid and moves its texts out, which uses the grid up.
 */
#include "comun/hojas/celda.h"

#include "comun/fechas.h"
#include "comun/texto.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>

namespace tendora::hojas {
namespace {

// Excel and LibreOffice know no larger sheets.
constexpr std::size_t max_rows = 1'048'576;
constexpr std::size_t max_columns = 16'384;
constexpr std::size_t max_text_size = std::size_t{256} << 20;

std::string number_text(double number)
{
    constexpr double first_inexact_whole = 1e15;
    // The bound comes before the cast because a double outside the range of int64_t must not be
    // converted. Infinity fails the bound and NaN fails the first comparison, so both go to the
    // two-decimal format.
    if (std::trunc(number) == number && std::abs(number) < first_inexact_whole)
        return fmt::format("{}", static_cast<std::int64_t>(number));
    return fmt::format("{:.2f}", number);
}

std::string moment_text(const Moment& moment)
{
    constexpr double first_day = -693593; // 1 January of year 1
    constexpr double last_day = 2958465;  // 31 December 9999
    // A sum of days and hours may end a hair before midnight.
    constexpr double half_millisecond = 0.5 / 86'400'000;
    // 45355.9999999999 plus half a millisecond passes 45356, so the floor gives the day that was
    // meant.
    const double day = std::floor(moment.serial + half_millisecond);
    // Written as a negated range so that NaN, which fails both comparisons, also ends here and
    // does not reach the integer cast below.
    if (moment.is_duration || !(day >= first_day && day <= last_day))
        return fmt::format("{:.15g}", moment.serial); // as exact as any of the formats stores it
    return date_to_display(date_from_days(days_from_epoch({1899, 12, 30}) + static_cast<std::int64_t>(day)));
}

std::string iso_moment_text(const std::string& text)
{
    constexpr std::size_t day_length = 10;
    constexpr std::size_t length = 19;
    // Text too short for a full date and time, or without the T, goes back unchanged.
    if (text.size() < length || text[day_length] != 'T')
        return text;
    // Fractions of a second and a time zone are cut off, so the date shown is the one written:
    // "2024-03-05T23:59:59Z" gives 05/03/2024.
    std::string stored = text.substr(0, length);
    stored[day_length] = ' ';
    const auto moment = parse_stored_timestamp(stored);
    return moment ? date_to_display(moment->date) : text;
}

/// The same text in sound UTF-8, whatever bytes a damaged file held.
std::string repair_text(std::string_view text)
{
    std::string sound;
    sound.reserve(text.size());
    for (std::size_t position = 0; position < text.size();) {
        // The loop relies on next_character to move the position on; a zero character adds nothing
        // to the result.
        if (const char32_t character = next_character(text, position))
            append_character(sound, character);
    }
    return sound;
}

struct CellText {
    std::string operator()(std::monostate) const { return {}; }
    std::string operator()(const std::string& text) const { return std::string(trim(text)); }
    std::string operator()(double number) const { return number_text(number); }
    std::string operator()(bool flag) const { return flag ? "true" : "false"; }
    std::string operator()(const Moment& moment) const { return moment_text(moment); }
    std::string operator()(const IsoMoment& moment) const { return iso_moment_text(moment.text); }
};

bool is_blank(const std::string& text)
{
    return text.empty();
}

} // namespace

std::string spreadsheet_cell_text(const Cell& cell)
{
    return std::visit(CellText{}, cell);
}

std::optional<double> parse_number(std::string_view text)
{
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // Stopping before the end is a failure too, so "12 kg" is no number.
    if (error != std::errc() || end != text.data() + text.size())
        return std::nullopt;
    return number;
}

std::unexpected<AppError> damaged()
{
    return invalid("el archivo está dañado, tiene contraseña o no es del tipo que dice su nombre.");
}

std::unexpected<AppError> too_large()
{
    return invalid(
        "es demasiado grande. Borra lo que haya lejos de la tabla, guarda el archivo e intenta de nuevo.");
}

Result<void> SharedStrings::add(std::string text)
{
    if (m_texts.size() == max_cells)
        return too_large();
    m_texts.push_back(std::move(text));
    return {};
}

Result<Cell> SharedStrings::at(std::size_t index) const
{
    if (index >= m_texts.size())
        return damaged();
    return m_texts[index];
}

Result<void> Grid::fill(std::size_t row, std::size_t column, std::size_t height, std::size_t width,
                        const Cell& cell)
{
    const std::string text = repair_text(spreadsheet_cell_text(cell));
    // What was trimmed off counts too: a million cells may all name one shared text of endless spaces.
    if (const auto* whole = std::get_if<std::string>(&cell); whole && whole->size() > text.size())
        TRY(count_text(whole->size() - text.size()));
    // Blank cells are left out before the size check, so a blank repeated over a huge area costs
    // nothing and is no error.
    if (text.empty())
        return {};
    // Dividing avoids the overflow that height * width could have.
    if (height > max_cells / width)
        return too_large();
    for (std::size_t i = 0; i < height; ++i)
        for (std::size_t j = 0; j < width; ++j)
            TRY(set_text(row + i, column + j, text));
    return {};
}

Result<void> Grid::set_text(std::size_t row, std::size_t column, const std::string& text)
{
    // Checked before m_rows[row], which would create the row.
    if (row >= max_rows || column >= max_columns)
        return too_large();
    auto& cells = m_rows[row];
    if (column >= cells.size()) {
        // Blanks to the left count as well, since the vector holds them: column 4 in a new row
        // adds 5 cells. The count is checked before the resize.
        m_cell_count += column + 1 - cells.size();
        if (m_cell_count > max_cells)
            return too_large();
        cells.resize(column + 1);
    }
    // Replacing a cell counts the new text without giving back the old one, so the total is what
    // was written, not what is held.
    TRY(count_text(text.size()));
    cells[column] = text;
    return {};
}

Result<void> Grid::count_text(std::size_t size)
{
    m_text_size += size;
    if (m_text_size > max_text_size)
        return too_large();
    return {};
}

Result<Rows> Grid::take_rows() &&
{
    Rows rows;
    if (m_rows.empty())
        return rows;

    // Rows exist just where fill stored a text, and a row's last cell is a filled one. While no
    // earlier call has failed, end_column is therefore greater than first_column and the division
    // below has no zero divisor.
    std::size_t first_column = m_rows.begin()->second.size();
    std::size_t end_column = 0;
    for (const auto& [_, cells] : m_rows) {
        const auto first_filled = std::ranges::find_if_not(cells, is_blank);
        first_column = std::min<std::size_t>(first_column, first_filled - cells.begin());
        end_column = std::max(end_column, cells.size());
    }
    // The span includes the blank rows between, although they are not returned. Texts at row 2,
    // column 3 and row 5, column 1 span 4 by 3 cells and yield two rows of three.
    const std::size_t height = m_rows.rbegin()->first - m_rows.begin()->first + 1;
    if (height > max_cells / (end_column - first_column))
        return too_large();

    rows.reserve(m_rows.size());
    for (auto& [_, cells] : m_rows) {
        // Widening comes first: a short row may end before first_column, and erasing would then
        // run past its end.
        cells.resize(end_column);
        cells.erase(cells.begin(), cells.begin() + static_cast<std::ptrdiff_t>(first_column));
        rows.push_back(std::move(cells));
    }
    return rows;
}

} // namespace tendora::hojas
