#include "servicios/excel.h"

#include "comun/archivos.h"
#include "comun/comprimido.h"
#include "comun/texto.h"

#include <fmt/format.h>
#include <xlsxwriter.h>

#include <algorithm>
#include <limits>
#include <optional>
#include <sys/mman.h>
#include <unistd.h>
#include <utility>

namespace tendora {

namespace {

constexpr std::size_t longest_with_room = 47;
constexpr std::size_t column_margin = 3;
constexpr std::uint8_t letter_paper = 1;

std::unexpected<AppError> excel_error(std::string text)
{
    return std::unexpected(AppError{AppError::Kind::Excel, std::move(text)});
}

/// "_x0041_" is how a workbook writes a character by its number.
bool starts_with_escape(std::string_view text)
{
    constexpr std::size_t length = 7;
    return text.size() >= length && text.starts_with("_x") && text[length - 1] == '_' &&
           text.substr(2, 4).find_first_not_of("0123456789abcdefABCDEF") == text.npos;
}

/// Cut to the longest that Excel takes, and without what would make the whole workbook unreadable.
std::string fit_in_cell(std::string_view text)
{
    constexpr std::size_t most_units = 32'767; // of UTF-16
    std::string cell;
    std::size_t units = 0;
    for (std::size_t at = 0; at < text.size();) {
        const std::string_view escape = starts_with_escape(text.substr(at)) ? "_x005F" : "";
        char32_t character = next_character(text, at);
        units += escape.size() + (character > 0xFFFF ? 2 : 1);
        if (units > most_units)
            break;
        if (character == 0 || character == 0xFFFE || character == 0xFFFF)
            character = 0xFFFD;
        append_character(cell.append(escape), character);
    }
    return cell;
}

bool closes_its_root(std::string_view xml)
{
    const std::size_t root = xml.find('<', 1); // after the declaration
    return root != xml.npos &&
           trim(xml).ends_with(fmt::format("</{}>", xml.substr(root + 1, xml.find(' ', root) - root - 1)));
}

/// Each part passes through a temporary file, and the library packs it without a word when a full disk has cut it
/// short.
bool is_whole(std::string_view workbook)
{
    std::optional<ZipArchive> archive = ZipArchive::open(workbook);
    for (std::size_t part = 0; archive && part < archive->entry_count(); ++part)
        if (const auto xml = archive->unpack(part, std::numeric_limits<std::size_t>::max());
            !xml || !closes_its_root(*xml))
            return false;
    return archive.has_value();
}

} // namespace

/// The library can only write to a path, and not whole or not at all: it gets the path of a file in memory.
struct ExcelWorkbook::Writer {
    int file = ::memfd_create("libro", MFD_CLOEXEC);
    std::string path = fmt::format("/proc/self/fd/{}", file);
    lxw_workbook* book = workbook_new(path.c_str());
    lxw_format* bold = book ? workbook_add_format(book) : nullptr;
    lxw_format* money = book ? workbook_add_format(book) : nullptr;
    lxw_worksheet* sheet = nullptr;
    lxw_row_t row = 0;
    std::vector<std::size_t> room; ///< characters that each column of the sheet holds
    lxw_error refusal = bold && money ? LXW_NO_ERROR : LXW_ERROR_MEMORY_MALLOC_FAILED;

    ~Writer()
    {
        lxw_workbook_free(book);
        ::close(file);
    }

    void write_row(const auto& cells, lxw_format* text_format = nullptr)
    {
        for (lxw_col_t column = 0; const Cell cell : cells) {
            const std::size_t characters = write(column, cell, text_format);
            if (cells.size() > 1) // a text alone in its row runs on over the cells beside it
                make_room(column, characters);
            ++column;
        }
        ++row;
    }

    /// Returns its length in characters.
    std::size_t write(lxw_col_t column, const Cell& cell, lxw_format* text_format)
    {
        if (refusal)
            return 0;
        std::string text;
        if (const auto* amount = std::get_if<Money>(&cell)) {
            text = format_money(amount->cents);
            refusal = worksheet_write_number(sheet, row, column, static_cast<double>(amount->cents) / 100, money);
        } else if (const auto* count = std::get_if<std::int64_t>(&cell)) {
            text = std::to_string(*count);
            refusal = worksheet_write_number(sheet, row, column, static_cast<double>(*count), nullptr);
        } else if (text = fit_in_cell(std::get<std::string_view>(cell)); !text.empty()) {
            refusal = worksheet_write_string(sheet, row, column, text.c_str(), text_format);
        }
        return count_characters(text);
    }

    /// In the library's own width, dates are cut and amounts show as "###".
    void make_room(lxw_col_t column, std::size_t characters)
    {
        room.resize(std::max<std::size_t>(room.size(), column + 1u));
        characters = std::min(characters, longest_with_room);
        if (characters <= room[column])
            return;
        room[column] = characters;
        worksheet_set_column(sheet, column, column, static_cast<double>(characters + column_margin), nullptr);
    }
};

ExcelWorkbook::ExcelWorkbook() : m_writer(std::make_unique<Writer>())
{
    if (m_writer->refusal)
        return;
    format_set_bold(m_writer->bold);
    format_set_num_format(m_writer->money, "$#,##0.00");
}

ExcelWorkbook::~ExcelWorkbook() = default;

void ExcelWorkbook::add_sheet(const std::string& name, std::initializer_list<std::size_t> widths)
{
    Writer& writer = *m_writer;
    if (writer.refusal || (writer.refusal = workbook_validate_sheet_name(writer.book, name.c_str())))
        return;
    writer.row = 0;
    writer.sheet = workbook_add_worksheet(writer.book, name.c_str());
    if (!writer.sheet) {
        writer.refusal = LXW_ERROR_MEMORY_MALLOC_FAILED;
        return;
    }
    writer.room = widths;
    for (lxw_col_t column = 0; const std::size_t width : widths) {
        worksheet_set_column(writer.sheet, column, column, static_cast<double>(width), nullptr);
        ++column;
    }
    worksheet_set_paper(writer.sheet, letter_paper);
    worksheet_fit_to_pages(writer.sheet, 1, 0); // printed, a row stays on one page
}

void ExcelWorkbook::add_header(std::initializer_list<std::string_view> titles)
{
    m_writer->write_row(titles, m_writer->bold);
}

void ExcelWorkbook::add_row(std::initializer_list<Cell> cells)
{
    m_writer->write_row(cells);
}

Result<void> ExcelWorkbook::save(const std::filesystem::path& path) &&
{
    Writer& writer = *m_writer;
    if (!writer.refusal)
        writer.refusal = workbook_close(std::exchange(writer.book, nullptr));
    if (writer.refusal)
        return excel_error(lxw_strerror(writer.refusal));
    const Result<std::string> bytes = read_file(writer.path);
    if (!bytes)
        return excel_error(bytes.error().text);
    if (!is_whole(*bytes))
        return excel_error("no queda espacio en el disco de esta computadora.");
    if (const Result<void> saved = write_file(path, *bytes); !saved)
        return excel_error(saved.error().text);
    return {};
}

} // namespace tendora
