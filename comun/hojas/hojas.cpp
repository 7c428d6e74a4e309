/*
 * Turns a workbook or a delimited text into rows of texts that begin with the table's headings.
 * read_spreadsheet_rows picks the path by extension: read_workbook for the workbook formats,
 * read_delimited_text for the rest. Both hand choose_table a function that reads candidate number
 * i, which is a sheet in one case and a parse with another separator in the other. choose_table
 * trims what it reads with begin_with_headings and stops at the first candidate whose headings the
 * caller knows. Nothing is kept between calls.
 */
#include "comun/hojas/hojas.h"

#include "comun/archivos.h"
#include "comun/hojas/delimitado.h"
#include "comun/hojas/libro.h"
#include "comun/texto.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <utility>

namespace tendora {
namespace {

using hojas::Rows;

struct Format {
    std::string_view extension;
    Result<std::unique_ptr<hojas::Workbook>> (*open)(std::string_view file);
};

// The extensions stand in small letters, as extension_of gives them, because the search compares
// them exactly.
constexpr std::array workbook_formats = {
    Format{"xlsx", hojas::open_xlsx}, Format{"xlsm", hojas::open_xlsx}, Format{"xlsb", hojas::open_xlsb},
    Format{"xls", hojas::open_xls},   Format{"ods", hojas::open_ods},
};

/// In small letters, without its point.
std::string extension_of(const std::filesystem::path& path)
{
    const std::string extension = to_lower(path.extension().string());
    // substr(1) throws on an empty text, hence the test. "datos." has the extension "." and ends
    // up empty too, and a name such as ".csv" has no extension at all.
    return extension.empty() ? extension : extension.substr(1);
}

const Format* find_workbook_format(std::string_view extension)
{
    const auto format = std::ranges::find(workbook_formats, extension, &Format::extension);
    return format != workbook_formats.end() ? &*format : nullptr;
}

std::unexpected<AppError> cannot_open(std::string_view reason)
{
    return invalid(fmt::format("No se pudo abrir el archivo de Excel: {}", reason));
}

std::unexpected<AppError> cannot_read_sheet(std::string_view reason)
{
    return invalid(fmt::format("No se pudo leer la hoja de Excel: {}", reason));
}

/// Refuses what no shop's table fills, before it takes the memory: a workbook full of photos is larger than a text.
Result<std::string> read_file_up_to(std::uintmax_t megabytes, const std::filesystem::path& path)
{
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(path, error);
    // When the size cannot be told, read_file goes on to report the reason. The shift turns
    // megabytes into bytes: 64 allows 67,108,864 and refuses one byte more.
    if (!error && size > megabytes << 20)
        return file_error(EFBIG);
    return read_file(path);
}

std::ptrdiff_t count_filled(const std::vector<std::string>& row)
{
    return std::ranges::count_if(row, [](const std::string& cell) { return !trim(cell).empty(); });
}

/// Leaves the headings first. Returns whether they are known.
bool begin_with_headings(Rows& rows, const HeadingTest& knows)
{
    constexpr std::size_t most_lines_above = 20;
    // Blank rows go before any test, because heads_a_table looks at the very next row and an empty
    // line below the headings would hide them.
    std::erase_if(rows, [](const auto& row) { return count_filled(row) == 0; });
    const auto is_table_row = [](const auto& row) { return count_filled(row) >= 2; };
    // A title that the wrong separator cuts up may look like headings; it leaves the line below in one piece.
    const auto heads_a_table = [&](const auto& row) { return &row == &rows.back() || (&row + 1)->size() > 1; };
    const auto is_known = [&](const auto& row) { return is_table_row(row) && heads_a_table(row) && knows(row); };
    const auto nearest = rows.begin() + static_cast<std::ptrdiff_t>(std::min(rows.size(), most_lines_above));
    // Without a test, `known` is `nearest` from the start, which means not found. The limit of 20
    // counts rows that are left after the blank ones are gone.
    if (const auto known = knows ? std::find_if(rows.begin(), nearest, is_known) : nearest; known != nearest) {
        rows.erase(rows.begin(), known);
        return true;
    }
    // The last row stays even if no row has two filled cells: find_if then gives the end, and the
    // minimum falls back to `last`. Of {"uno"} and {"dos", ""} the second is kept.
    const auto last = rows.empty() ? rows.end() : rows.end() - 1;
    rows.erase(rows.begin(), std::min(std::ranges::find_if(rows, is_table_row), last));
    return false;
}

/// The first of several tables whose headings are known, or else the first of all.
Result<Rows> choose_table(std::size_t count, const std::function<Result<Rows>(std::size_t)>& read,
                          const HeadingTest& knows)
{
    Rows first = TRY(read(0));
    if (begin_with_headings(first, knows) || !knows)
        return first;
    // Candidate 0 is already read. A later one that fails is passed over, so only the failure of
    // the first reaches the caller.
    for (std::size_t i = 1; i < count; ++i)
        if (auto other = read(i); other && begin_with_headings(*other, knows))
            return other;
    return first;
}

Result<Rows> read_workbook(const std::filesystem::path& path, const Format& format, const HeadingTest& knows)
{
    constexpr std::size_t most_sheets = 30;
    // The workbook looks into these bytes while sheets are read, so `file` must be declared before
    // it and outlive it.
    const auto file = read_file_up_to(256, path);
    if (!file)
        return cannot_open(file.error().text);
    const auto workbook = format.open(*file);
    // Some formats keep the sheet where opening already meets it.
    if (!workbook && workbook.error() == hojas::too_large().error())
        return cannot_read_sheet(workbook.error().text);
    if (!workbook)
        return cannot_open(workbook.error().text);
    const std::size_t sheets = std::min((*workbook)->sheet_count(), most_sheets);
    if (sheets == 0)
        return invalid("El archivo de Excel no tiene hojas.");
    auto rows = choose_table(sheets, [&](std::size_t i) { return (*workbook)->read_sheet(i); }, knows);
    if (!rows)
        return cannot_read_sheet(rows.error().text);
    return rows;
}

/// The separator is that of the headings, and a title above them may hold another one.
Result<Rows> read_delimited_text(const std::filesystem::path& path, const HeadingTest& knows)
{
    const std::string bytes = TRY(read_file_up_to(64, path));
    const std::string text = hojas::decode_text(bytes, hojas::Alphabet::Windows1252);
    std::string delimiters = ";\t,";
    // The detected separator is tried first and the others stay as a fallback: a comma turns
    // ";\t," into ",\t;". The position found is used as an index, so detect_delimiter has to
    // answer one of these three.
    std::swap(delimiters.front(), delimiters[delimiters.find(hojas::detect_delimiter(text))]);
    const auto parse = [&](std::size_t i) -> Result<Rows> {
        const auto ends_a_cell = [&](char c) { return c == delimiters[i] || c == '\n' || c == '\r'; };
        // Counted before parsing, so that the rows never take the memory. The count can exceed the
        // real cells, since separators inside quotes and both characters of "\r\n" add to it.
        if (std::cmp_greater(std::ranges::count_if(text, ends_a_cell), hojas::max_cells))
            return file_error(EFBIG);
        return hojas::parse_delimited_text(text, delimiters[i]);
    };
    return choose_table(delimiters.size(), parse, knows);
}

} // namespace

Result<Rows> read_spreadsheet_rows(const std::filesystem::path& path, const HeadingTest& knows)
{
    const std::string extension = extension_of(path);
    const Format* format = find_workbook_format(extension);
    if (!extension.empty() && !has_spreadsheet_extension(path))
        return invalid("Ese tipo de archivo no se puede importar. Usa un archivo de Excel o CSV.");

    return format ? read_workbook(path, *format, knows) : read_delimited_text(path, knows);
}

// False for a name without extension, which read_spreadsheet_rows nevertheless reads as delimited
// text.
bool has_spreadsheet_extension(const std::filesystem::path& path)
{
    const std::string extension = extension_of(path);
    return extension == "csv" || extension == "txt" || find_workbook_format(extension) != nullptr;
}

} // namespace tendora
