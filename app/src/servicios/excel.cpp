#include "servicios/excel.h"

#include "comun/archivos.h"

#include <fmt/format.h>
#include <xlsxwriter.h>

#include <cerrno>
#include <optional>
#include <sys/mman.h>
#include <unistd.h>
#include <utility>

namespace tendora {

namespace {

constexpr double default_width = 21;
constexpr lxw_col_t last_column = 25;
constexpr std::uint8_t letter_paper = 1;

std::unexpected<AppError> excel_error(std::string text)
{
    return std::unexpected(AppError{AppError::Kind::Excel, std::move(text)});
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
    lxw_error refusal = bold && money ? LXW_NO_ERROR : LXW_ERROR_MEMORY_MALLOC_FAILED;

    ~Writer()
    {
        lxw_workbook_free(book);
        ::close(file);
    }

    void write(lxw_col_t column, const Cell& cell, lxw_format* text_format = nullptr)
    {
        if (refusal)
            return;
        if (const auto* amount = std::get_if<Money>(&cell))
            refusal = worksheet_write_number(sheet, row, column, static_cast<double>(amount->cents) / 100, money);
        else if (const auto* count = std::get_if<std::int64_t>(&cell))
            refusal = worksheet_write_number(sheet, row, column, static_cast<double>(*count), nullptr);
        else if (const std::string text(std::get<std::string_view>(cell)); !text.empty())
            refusal = worksheet_write_string(sheet, row, column, text.c_str(), text_format);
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

void ExcelWorkbook::add_sheet(const std::string& name, std::initializer_list<double> widths)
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
    lxw_col_t column = 0;
    for (; column < widths.size(); ++column)
        worksheet_set_column(writer.sheet, column, column, widths.begin()[column], nullptr);
    worksheet_set_column(writer.sheet, column, last_column, default_width, nullptr);
    worksheet_set_paper(writer.sheet, letter_paper);
    worksheet_fit_to_pages(writer.sheet, 1, 0); // printed, a row stays on one page
}

void ExcelWorkbook::add_header(std::initializer_list<std::string_view> titles)
{
    for (lxw_col_t column = 0; const std::string_view title : titles)
        m_writer->write(column++, title, m_writer->bold);
    ++m_writer->row;
}

void ExcelWorkbook::add_row(std::initializer_list<Cell> cells)
{
    for (lxw_col_t column = 0; const Cell& cell : cells)
        m_writer->write(column++, cell);
    ++m_writer->row;
}

Result<void> ExcelWorkbook::save(const std::filesystem::path& path) &&
{
    Writer& writer = *m_writer;
    errno = 0;
    if (!writer.refusal)
        writer.refusal = workbook_close(std::exchange(writer.book, nullptr));
    // Each sheet passes through a temporary file, and the library does not notice when that is cut short.
    if (errno == ENOSPC || errno == EDQUOT || errno == EFBIG)
        return excel_error(file_error(errno).error().text);
    if (writer.refusal)
        return excel_error(lxw_strerror(writer.refusal));
    const Result<std::string> bytes = read_file(writer.path);
    if (!bytes)
        return excel_error(bytes.error().text);
    if (const Result<void> saved = write_file(path, *bytes); !saved)
        return excel_error(saved.error().text);
    return {};
}

} // namespace tendora
