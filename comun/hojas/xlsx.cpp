/// Excel's XML workbooks (xlsx, xlsm).
#include "comun/hojas/binario.h"
#include "comun/hojas/excel.h"
#include "comun/texto.h"

#include <charconv>

namespace tendora::hojas {
namespace {

/// Takes "_x000D_" off the start of a text.
std::optional<std::uint16_t> take_escape(std::string_view& text)
{
    // Two characters of "_x", four hexadecimal digits and the closing "_".
    constexpr std::size_t length = 7;
    std::uint16_t unit = 0;
    // The length is checked before the closing character is looked at. The digits have to reach
    // exactly to that character, so "_x00G0_" is no escape, and the text is left untouched.
    if (!text.starts_with("_x") || text.size() < length || text[length - 1] != '_' ||
        std::from_chars(&text[2], &text[length - 1], unit, 16).ptr != &text[length - 1])
        return std::nullopt;
    text.remove_prefix(length);
    return unit;
}

/// Characters that XML cannot hold are written as escapes, those above U+FFFF as two in a row.
std::string decode_escapes(std::string_view text)
{
    std::string decoded;
    for (;;) {
        // Without a further "_x", find gives npos and the whole rest is plain. "a_x000D_b" goes
        // round twice: "a" and the unit 0x0D, then "b", after which nothing is left.
        const std::string_view plain = text.substr(0, text.find("_x"));
        decoded += plain;
        text.remove_prefix(plain.size());
        if (text.empty())
            return decoded;
        // Neighbouring escapes are gathered before they are converted, because half of a surrogate
        // pair means nothing alone: "_xD83D__xDE00_" is the one character U+1F600.
        std::string units;
        while (const auto unit = take_escape(text))
            append_utf16_unit(units, *unit);
        // An "_x" that begins no escape is kept as it stands and then dropped from the input; if
        // it stayed there, the loop would find it again for ever.
        decoded += units.empty() ? "_x" : utf16_to_utf8(units);
        text.remove_prefix(units.empty() ? 2 : 0);
    }
}

/// The text of a shared or inline string: its runs one after another, without the hints for pronouncing it.
std::string read_rich_text(pugi::xml_node string)
{
    std::string text;
    // The walk goes down into runs ("r") and nothing else, so a "t" inside a pronunciation hint is
    // not picked up.
    for (pugi::xml_node node = string.first_child(); node;) {
        const std::string_view name = local_name(node.name());
        if (name == "t")
            text += node.child_value();
        node = next_node(node, string, name == "r");
    }
    // Decoded after joining, so that a pair of escapes split between two runs still comes
    // together.
    return decode_escapes(text);
}

// Both are counted from zero, unlike in the file.
struct Position {
    std::uint32_t row;
    std::uint32_t column;
};

/// "B3" and "b3" are row 2, column 1.
std::optional<Position> parse_reference(std::string_view written)
{
    const std::string reference = to_ascii_lower(written);
    constexpr std::uint32_t letters = 26;
    constexpr std::size_t most_letters = 3;
    std::uint32_t column = 0;
    std::size_t i = 0;
    // The letters are digits from 1 to 26 and there is no zero, hence the + 1: "AB" is 1 * 26 + 2
    // = 28, which is column 27 counted from zero. More letters than allowed may wrap the number,
    // but such a reference is refused below.
    for (; i < reference.size() && reference[i] >= 'a' && reference[i] <= 'z'; ++i)
        column = column * letters + static_cast<std::uint32_t>(reference[i] - 'a') + 1;
    const auto row = parse_index(reference.substr(i));
    // Without letters, or with row 0, the subtraction below would wrap round to the largest number
    // there is.
    if (i == 0 || i > most_letters || !row || *row == 0)
        return std::nullopt;
    return Position{*row - 1, column - 1};
}

// The XML counterpart of the readers for ExcelPackage. Styles and shared strings go into the
// members that read_cell later looks them up in by position, so they have to be there first.
class Xlsx : public ExcelPackage {
public:
    using ExcelPackage::ExcelPackage;

private:
    Result<void> read_workbook(const std::string& part) override;
    Result<void> read_styles(const std::string& part) override;
    Result<void> read_shared_strings(const std::string& part) override;
    Result<Rows> read_cells(const std::string& part) override;
    Result<Cell> read_cell(pugi::xml_node node) const;
};

Result<void> Xlsx::read_workbook(const std::string& part)
{
    const pugi::xml_document document = TRY(m_package.read_xml(part));
    const pugi::xml_node workbook = child(document, "workbook");
    // Only the missing root is an error. An absent "workbookPr" or "sheets" is a null node, which
    // has no attributes and no children.
    if (!workbook)
        return damaged();
    m_formats.counts_from_1904 = is_true(attribute(child(workbook, "workbookPr"), "date1904"));
    for (const pugi::xml_node sheet : child(workbook, "sheets"))
        note_sheet(attribute(sheet, "id")); // "r:id" is the relationship; "sheetId" another thing
    return {};
}

Result<void> Xlsx::read_styles(const std::string& part)
{
    const pugi::xml_document document = TRY(m_package.read_xml(part));
    const pugi::xml_node styles = child(document, "styleSheet");
    // A format whose number can't be read is left out, since no style could refer to it.
    for (const pugi::xml_node format : child(styles, "numFmts"))
        if (const auto id = parse_index(attribute(format, "numFmtId")))
            m_formats.define(*id, attribute(format, "formatCode"));
    // An "xf" without a readable format still takes its place, with format 0; leaving it out would
    // give all later styles the wrong position.
    for (const pugi::xml_node style : child(styles, "cellXfs"))
        if (local_name(style.name()) == "xf")
            m_formats.add_style(parse_index(attribute(style, "numFmtId")).value_or(0));
    return {};
}

Result<void> Xlsx::read_shared_strings(const std::string& part)
{
    const pugi::xml_document document = TRY(m_package.read_xml(part));
    // Each "si" is added even when it is empty, for cells refer to these texts by position.
    for (const pugi::xml_node string : child(document, "sst"))
        if (local_name(string.name()) == "si")
            TRY(m_shared_strings.add(read_rich_text(string)));
    return {};
}

// The attribute "t" says how to read the value. Inline texts come first because they stand in "is"
// and have no "v"; after that an empty value makes an empty cell, whatever its type.
Result<Cell> Xlsx::read_cell(pugi::xml_node node) const
{
    const std::string_view type = attribute(node, "t");
    if (type == "inlineStr")
        return read_rich_text(child(node, "is"));
    const std::string_view value = child(node, "v").child_value();
    if (value.empty())
        return {};
    if (type == "s") {
        const auto index = parse_index(value);
        // An index that is no number is damage, not text: showing it would pass off a position as
        // the content of the cell.
        return index ? m_shared_strings.at(*index) : damaged();
    }
    if (type == "str")
        return decode_escapes(value);
    if (type == "b")
        return is_true(value);
    if (type == "d")
        return IsoMoment{std::string(value)};
    const auto number = parse_number(value);
    // Errors such as "#N/A" are shown as they are written, and so is a number that can't be read;
    // neither makes the sheet fail.
    if (type == "e" || !number)
        return std::string(value);
    // A cell without "s" has style 0.
    return m_formats.to_cell(*number, parse_index(attribute(node, "s")).value_or(0));
}

Result<Rows> Xlsx::read_cells(const std::string& part)
{
    const pugi::xml_document document = TRY(m_package.read_xml(part));
    const pugi::xml_node data = child(child(document, "worksheet"), "sheetData");
    if (!data)
        return damaged();
    Grid grid;
    // Rows and cells may leave out where they are when they follow the one before.
    Position next{0, 0};
    for (const pugi::xml_node row : data) {
        if (local_name(row.name()) != "row")
            continue;
        const auto number = parse_index(attribute(row, "r"));
        // A row without a usable number follows the one before, and the column starts again at 0.
        // Row "5" gives {4, 0}.
        next = {number && *number > 0 ? *number - 1 : next.row, 0};
        for (const pugi::xml_node cell : row) {
            if (local_name(cell.name()) != "c")
                continue;
            // The cell's own reference wins over the row's number. After "C5" at {4, 2}, a cell
            // without a reference lands at {4, 3}.
            next = parse_reference(attribute(cell, "r")).value_or(next);
            const Cell value = TRY(read_cell(cell));
            TRY(grid.set(next.row, next.column, value));
            ++next.column;
        }
        // Counts on from wherever the last cell was put, so a row without a number comes directly
        // below it.
        ++next.row;
    }
    return std::move(grid).take_rows();
}

} // namespace

Result<std::unique_ptr<Workbook>> open_xlsx(std::string_view file)
{
    return open_package<Xlsx>(file);
}

} // namespace tendora::hojas
