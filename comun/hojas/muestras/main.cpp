/// Writes the same small workbook with libxlsxwriter (xlsx) and, as nothing else here can, as xlsb. See `crear`.
#include <xlsxwriter.h>
#include <zip.h>

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

namespace {

// The value is an index: into format_codes, into the formats of write_xlsx and into the cell
// styles of make_styles. A new style needs its code at the same place in format_codes.
enum Style { plain, money, day, moment, time_of_day, duration };
constexpr const char* format_codes[] = {"General",       "\"$\"#,##0.00", "dd/mm/yyyy",
                                        "d-mmm-yy h:mm", "hh:mm",         "[h]:mm"};

enum class Kind { Text, Number, Flag, FormulaNumber, FormulaText, DivisionByZero };

// Rows and columns count from zero, so {3, 1} is B4. `number` is also the flag, as 0 or 1, and the
// stored result of a numeric formula; `result` is that of the other formulas.
struct Cell {
    std::uint32_t row;
    std::uint32_t column;
    Kind kind;
    std::string text; ///< of a formula: the formula
    double number = 0;
    Style style = plain;
    std::string result = {};
};

// The order matters to make_sheet, which opens a row whenever the row number changes and numbers
// the texts as they come. Keep the cells sorted by row and then by column, and leave row 0 empty.
// The tests compare the samples with a fixed table, so a change of value here needs the same
// change there.
std::vector<Cell> make_cells()
{
    std::string long_text;
    for (int i = 0; i < 300; ++i)
        long_text += "0123456789";
    // Some values sit on an edge. 45356 is 05/03/2024, and 45657.9999 is some nine seconds before
    // the end of 31/12/2024, so rounding it would give the next year. 30000 / 86400 is 08:20 as a
    // fraction of a day. The first cell of row 8 is missing because both writers add it
    // themselves, as rich text.
    return {
        {1, 1, Kind::Text, "Inventario"},
        {3, 1, Kind::Text, "Producto"},
        {3, 2, Kind::Text, "Precio"},
        {3, 3, Kind::Text, "Existencia"},
        {3, 4, Kind::Text, "Entrada"},
        {3, 5, Kind::Text, "Activo"},
        {4, 1, Kind::Text, "  Blusa de niña 👗 "},
        {4, 2, Kind::Number, "", 129.5, money},
        {4, 3, Kind::Number, "", 12},
        {4, 4, Kind::Number, "", 45356, day},
        {4, 5, Kind::Flag, "", 1},
        {5, 1, Kind::Text, "Falda\nlarga"},
        {5, 2, Kind::FormulaNumber, "=100*2.345", 234.5, money},
        {5, 3, Kind::Number, "", -3},
        {5, 4, Kind::Number, "", 45657.9999, moment},
        {5, 5, Kind::Flag, "", 0},
        {6, 1, Kind::FormulaText, "=\"Ves\"&\"tido\"", 0, plain, "Vestido"},
        {6, 2, Kind::Number, "", 30000.0 / 86400, time_of_day},
        {6, 3, Kind::Number, "", 1.25, duration},
        {7, 1, Kind::Text, long_text + "ñ€" + long_text},
        {7, 2, Kind::Number, "", 7},
        {7, 3, Kind::Number, "", 7},
        {7, 4, Kind::Number, "", 7},
        {8, 2, Kind::Number, "", 7},
        {9, 2, Kind::Number, "", 7},
        {12, 1, Kind::Text, "Ñ"},
        {12, 2, Kind::Number, "", 123456789012},
        {12, 3, Kind::DivisionByZero, "=1/0", 0, plain, "#DIV/0!"},
    };
}

void write_xlsx(const std::vector<Cell>& cells, const char* path)
{
    // The workbook owns its sheets and formats. Closing it writes the file and frees them all, so
    // none may be used after that.
    lxw_workbook* workbook = workbook_new(path);
    lxw_worksheet* sheet = workbook_add_worksheet(workbook, "Inventario");
    std::vector<lxw_format*> formats;
    for (const char* code : format_codes) {
        formats.push_back(workbook_add_format(workbook));
        format_set_num_format(formats.back(), code);
    }
    lxw_format* bold = workbook_add_format(workbook);
    format_set_bold(bold);

    // Must come before the cells: merging writes its own empty content into B2, and the title is
    // then written over it. Done later, it would erase the title.
    worksheet_merge_range(sheet, 1, 1, 1, 5, "", bold);
    for (const Cell& cell : cells) {
        const auto column = static_cast<lxw_col_t>(cell.column);
        // Plain cells get no format at all, so they also show how a reader treats a cell without a
        // style.
        lxw_format* format = cell.style == plain ? nullptr : formats[cell.style];
        // The library does not calculate formulas, so their results are handed over with them. The
        // last branch serves both the text formula and the division by zero, whose result is given
        // as text.
        if (cell.kind == Kind::Text)
            worksheet_write_string(sheet, cell.row, column, cell.text.c_str(), format);
        else if (cell.kind == Kind::Number)
            worksheet_write_number(sheet, cell.row, column, cell.number, format);
        else if (cell.kind == Kind::Flag)
            worksheet_write_boolean(sheet, cell.row, column, cell.number != 0, format);
        else if (cell.kind == Kind::FormulaNumber)
            worksheet_write_formula_num(sheet, cell.row, column, cell.text.c_str(), format, cell.number);
        else
            worksheet_write_formula_str(sheet, cell.row, column, cell.text.c_str(), format, cell.result.c_str());
    }
    char first[] = "Con ";
    char second[] = "adorno";
    lxw_rich_string_tuple plain_run = {nullptr, first};
    lxw_rich_string_tuple bold_run = {bold, second};
    // The library finds the end of the runs by the null pointer. The two runs differ only in being
    // bold and must be read as one text, "Con adorno".
    lxw_rich_string_tuple* runs[] = {&plain_run, &bold_run, nullptr};
    worksheet_write_rich_string(sheet, 8, 1, runs, nullptr);

    // A second sheet that must not show up: without a heading test, read_spreadsheet_rows returns
    // the first one.
    lxw_worksheet* other = workbook_add_worksheet(workbook, "Otra");
    worksheet_write_string(other, 0, 0, "No se lee", nullptr);
    workbook_close(workbook);
}

/// Records of the binary format: a type and a length of seven bits a byte, then the data.
class Records {
public:
    // Closes the record before it, so a record without data is just a start followed by another
    // start or by take.
    Records& start(std::uint32_t type)
    {
        finish();
        m_type = type;
        return *this;
    }

    // The type of the argument decides how many bytes are written, so callers name it wherever a
    // literal would become an int. The bytes go out in the machine's own order, and the format
    // wants the lowest first.
    template <class Number>
    Records& add(Number number)
    {
        m_data.append(reinterpret_cast<const char*>(&number), sizeof(number));
        return *this;
    }

    // Writes the count of UTF-16 units and then the units. The input must be valid UTF-8, as
    // nothing here checks it.
    Records& add_text(std::string_view utf8)
    {
        std::u16string text;
        for (std::size_t i = 0; i < utf8.size();) {
            // The first byte tells the length, and the mask keeps its share of the bits. For "ñ",
            // C3 B1, that leaves 3, and the next byte adds six bits: 3 << 6 | 0x31 is 0xF1.
            const auto lead = static_cast<unsigned char>(utf8[i++]);
            char32_t character = lead < 0x80   ? lead
                                 : lead < 0xE0 ? lead & 0x1F
                                 : lead < 0xF0 ? lead & 0x0F
                                               : lead & 7;
            for (; i < utf8.size() && (utf8[i] & 0xC0) == 0x80; ++i)
                character = character << 6 | (utf8[i] & 0x3F);
            // A character above 0xFFFF takes two units. The dress, 0x1F457, less 0x10000 is
            // 0xF457: its upper bits give 0xD83D and its lower ten 0xDC57. The first is added
            // here, the second by the line shared with all other characters.
            if (character > 0xFFFF) {
                text += static_cast<char16_t>(0xD800 + ((character - 0x10000) >> 10));
                character = 0xDC00 + ((character - 0x10000) & 0x3FF);
            }
            text += static_cast<char16_t>(character);
        }
        add(static_cast<std::uint32_t>(text.size()));
        m_data.append(reinterpret_cast<const char*>(text.data()), text.size() * 2);
        return *this;
    }

    // Closes the last record, which would otherwise be lost, and moves the bytes out, so the
    // object is spent afterwards.
    std::string take()
    {
        finish();
        return std::move(m_bytes);
    }

private:
    // The lowest seven bits go first, and the high bit says that another byte follows. 300 becomes
    // AC 02: its low seven bits, 0x2C, with the high bit set, then 300 >> 7.
    void add_compact(std::size_t number)
    {
        for (; number >= 0x80; number >>= 7)
            m_bytes += static_cast<char>(number | 0x80);
        m_bytes += static_cast<char>(number);
    }

    // The length stands before the data, so the data waits in m_data until the record is complete.
    // With no record open nothing is written, which lets the very first start call this too.
    void finish()
    {
        if (m_type != none) {
            add_compact(m_type);
            add_compact(m_data.size());
            m_bytes += m_data;
        }
        m_data.clear();
        m_type = none;
    }

    static constexpr std::uint32_t none = ~0U;
    std::uint32_t m_type = none;
    std::string m_data;
    std::string m_bytes;
};

std::string make_workbook()
{
    Records records;
    records.start(131).start(153).add<std::uint32_t>(0).add<std::uint32_t>(0).add_text("");
    records.start(143);
    // "rId1" has to be the id of the worksheet in the relationships that write_xlsb makes, where
    // it is the first target.
    records.start(156).add<std::uint32_t>(0).add<std::uint32_t>(1).add_text("rId1").add_text("Inventario");
    return records.start(144).start(132).take();
}

void add_style(Records& records, std::uint16_t parent, std::uint16_t format)
{
    records.start(47).add(parent).add(format).add<std::uint16_t>(0).add<std::uint16_t>(0).add<std::uint16_t>(0);
    records.add<std::uint8_t>(0).add<std::uint8_t>(0).add<std::uint16_t>(0x1008).add<std::uint16_t>(1);
}

// Number formats are defined first, numbered upwards from first_format, and then one cell style
// for each, in the same order. A cell of style `money`, 1, thus leads to style 1, format 165 and
// format_codes[1]. The counts written ahead of each group must match the records that follow.
std::string make_styles()
{
    constexpr std::uint16_t first_format = 164;
    constexpr std::uint16_t none = 0xFFFF;
    constexpr std::uint32_t count = std::size(format_codes);
    Records records;
    records.start(278).start(615).add(count);
    for (std::uint32_t i = 0; i < count; ++i)
        records.start(44).add(static_cast<std::uint16_t>(first_format + i)).add_text(format_codes[i]);
    records.start(616).start(626).add<std::uint32_t>(1);
    add_style(records, none, 14); // a date, were it taken for the style of a cell
    records.start(627).start(617).add(count);
    for (std::uint32_t i = 0; i < count; ++i)
        add_style(records, 0, static_cast<std::uint16_t>(first_format + i));
    return records.start(618).start(279).take();
}

// Writes the texts in the order of the cells, repeated ones included, so that the nth text cell
// has index n. make_sheet counts in the same way and stores only that index. Formula results and
// the rich text are not here, because they are written inside the sheet.
std::string make_strings(const std::vector<Cell>& cells)
{
    Records records;
    std::uint32_t count = 0;
    for (const Cell& cell : cells)
        count += cell.kind == Kind::Text;
    records.start(159).add(count).add(count);
    for (const Cell& cell : cells)
        if (cell.kind == Kind::Text)
            records.start(19).add<std::uint8_t>(0).add_text(cell.text);
    return records.start(160).take();
}

/// The formula itself is never read: "=1".
void add_formula(Records& records)
{
    // Counts the bytes of the formula alone: one for 0x1E and two for the number 1. The four bytes
    // of zero after it are not part of it.
    constexpr std::uint32_t length = 3;
    records.add<std::uint16_t>(0).add(length).add<std::uint8_t>(0x1E).add<std::uint16_t>(1).add<std::uint32_t>(0);
}

std::string make_sheet(const std::vector<Cell>& cells)
{
    Records records;
    records.start(129).start(145);
    // Zero also means that no row is open yet, so a cell in row 0 would be written without its
    // row.
    std::uint32_t row = 0;
    std::uint32_t string = 0;
    // Writes what all these cells begin with, the column and the style, and returns the records so
    // that the caller can add the value.
    const auto start_cell = [&](std::uint32_t type, const Cell& cell) -> Records& {
        return records.start(type).add(cell.column).add<std::uint32_t>(cell.style);
    };
    const auto start_row = [&](std::uint32_t number) {
        row = number;
        records.start(0).add(row).add<std::uint32_t>(0).add<std::uint16_t>(300).add<std::uint16_t>(0);
        records.add<std::uint8_t>(0).add<std::uint32_t>(0);
    };
    for (const Cell& cell : cells) {
        if (cell.row != row)
            start_row(cell.row);
        // Goes in column 1, before the cell in column 2. The test is on the row alone, so a second
        // cell in row 8 would write this text again.
        if (cell.row == 8) // the rich text of the other workbook
            records.start(62).add<std::uint32_t>(1).add<std::uint32_t>(0).add<std::uint8_t>(0).add_text(
                "Con adorno");
        // A text cell holds only its index in make_strings, and `string` moves on for this kind
        // alone. Formula cells put the result first and the formula after it.
        if (cell.kind == Kind::Text)
            start_cell(7, cell).add(string++);
        else if (cell.kind == Kind::Flag)
            start_cell(4, cell).add(static_cast<std::uint8_t>(cell.number));
        else if (cell.kind == Kind::FormulaNumber)
            add_formula(start_cell(9, cell).add(cell.number));
        else if (cell.kind == Kind::FormulaText)
            add_formula(start_cell(8, cell).add_text(cell.result));
        else if (cell.kind == Kind::DivisionByZero)
            add_formula(start_cell(11, cell).add<std::uint8_t>(7));
        else if (const auto whole = static_cast<std::int32_t>(cell.number); whole == cell.number)
            start_cell(2, cell).add(static_cast<std::uint32_t>(whole) << 2 | 2);
        else
            start_cell(5, cell).add(cell.number);
    }
    return records.start(146).start(130).take();
}

// The default for "bin" is the type of the workbook itself, so only the other binary parts need an
// entry by name. Those names must match the parts in write_xlsb.
constexpr std::string_view content_types =
    R"(<?xml version="1.0" encoding="UTF-8"?><Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="bin" ContentType="application/vnd.ms-excel.sheet.binary.macroEnabled.main"/><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/xl/worksheets/sheet1.bin" ContentType="application/vnd.ms-excel.worksheet"/><Override PartName="/xl/styles.bin" ContentType="application/vnd.ms-excel.styles"/><Override PartName="/xl/sharedStrings.bin" ContentType="application/vnd.ms-excel.sharedStrings"/></Types>)";

// Ids follow the order of the targets, from rId1. Names and targets go into the XML as they are,
// without escaping.
std::string make_relationships(const std::vector<std::pair<std::string, std::string>>& targets)
{
    std::string xml =
        R"(<?xml version="1.0" encoding="UTF-8"?><Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">)";
    int number = 0;
    for (const auto& [kind, target] : targets)
        xml += "<Relationship Id=\"rId" + std::to_string(++number) +
               "\" Type=\"http://schemas.openxmlformats.org/officeDocument/2006/relationships/" + kind +
               "\" Target=\"" + target + "\"/>";
    return xml + "</Relationships>";
}

void write_xlsb(const std::vector<Cell>& cells, const char* path)
{
    // libzip does not copy these buffers and reads them only when the archive is closed, so
    // `parts` has to live until then.
    const std::vector<std::pair<std::string, std::string>> parts = {
        {"[Content_Types].xml", std::string(content_types)},
        {"_rels/.rels", make_relationships({{"officeDocument", "xl/workbook.bin"}})},
        {"xl/workbook.bin", make_workbook()},
        {"xl/_rels/workbook.bin.rels", make_relationships({{"worksheet", "worksheets/sheet1.bin"},
                                                           {"styles", "styles.bin"},
                                                           {"sharedStrings", "sharedStrings.bin"}})},
        {"xl/worksheets/sheet1.bin", make_sheet(cells)},
        {"xl/styles.bin", make_styles()},
        {"xl/sharedStrings.bin", make_strings(cells)},
    };
    zip_t* archive = zip_open(path, ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    // The zero after the size tells libzip not to free the buffer, which belongs to the string.
    for (const auto& [name, content] : parts)
        zip_file_add(archive, name.c_str(), zip_source_buffer(archive, content.data(), content.size(), 0), 0);
    zip_close(archive);
}

} // namespace

// Both files come from the same cells, so one expected table serves the two. They are written to
// the current directory, under the names that the tests look for among the samples.
int main()
{
    const std::vector<Cell> cells = make_cells();
    write_xlsx(cells, "tienda.xlsx");
    write_xlsb(cells, "tienda.xlsb");
}
