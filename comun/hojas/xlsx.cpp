/// Excel's XML workbooks (xlsx, xlsm).
#include "comun/hojas/excel.h"
#include "comun/texto.h"

#include <charconv>

namespace tendora::hojas {
namespace {

/// Characters that XML cannot hold are written as "_x000D_".
std::string decode_escapes(std::string_view text)
{
    constexpr std::size_t escape_length = 7;
    std::string decoded;
    for (std::size_t i = 0; i < text.size();) {
        const std::string_view escape = text.substr(i, escape_length);
        unsigned code = 0;
        if (escape.size() == escape_length && escape.starts_with("_x") && escape.ends_with('_') &&
            std::from_chars(escape.data() + 2, escape.data() + 6, code, 16).ptr == escape.data() + 6) {
            append_character(decoded, code);
            i += escape_length;
        } else {
            decoded += text[i++];
        }
    }
    return decoded;
}

/// The text of a shared or inline string: its runs one after another, without the hints for pronouncing it.
std::string read_rich_text(pugi::xml_node string)
{
    std::string text;
    for (pugi::xml_node node = string.first_child(); node;) {
        const std::string_view name = local_name(node.name());
        if (name == "t")
            text += node.child_value();
        node = next_node(node, string, name == "r");
    }
    return decode_escapes(text);
}

struct Position {
    std::uint32_t row;
    std::uint32_t column;
};

/// "B3" is row 2, column 1.
std::optional<Position> parse_reference(std::string_view reference)
{
    constexpr std::uint32_t letters = 26;
    constexpr std::size_t most_letters = 3;
    std::uint32_t column = 0;
    std::size_t i = 0;
    for (; i < reference.size() && reference[i] >= 'A' && reference[i] <= 'Z'; ++i)
        column = column * letters + static_cast<std::uint32_t>(reference[i] - 'A') + 1;
    const auto row = parse_index(reference.substr(i));
    if (i == 0 || i > most_letters || !row || *row == 0)
        return std::nullopt;
    return Position{*row - 1, column - 1};
}

class Xlsx : public ExcelPackage {
public:
    using ExcelPackage::ExcelPackage;

private:
    Result<void> read_workbook(const std::string& part) override;
    Result<void> read_styles(const std::string& part) override;
    Result<void> read_shared_strings(const std::string& part) override;
    Result<Rows> read_sheet(const std::string& part) override;
    Cell read_cell(pugi::xml_node node) const;
};

Result<void> Xlsx::read_workbook(const std::string& part)
{
    const pugi::xml_document document = TRY(m_package.read_xml(part));
    const pugi::xml_node workbook = child(document, "workbook");
    if (!workbook)
        return damaged();
    const std::string_view from_1904 = attribute(child(workbook, "workbookPr"), "date1904");
    m_formats.counts_from_1904 = from_1904 == "1" || from_1904 == "true";
    for (const pugi::xml_node sheet : child(workbook, "sheets"))
        note_sheet(attribute(sheet, "id")); // "r:id" is the relationship; "sheetId" another thing
    return {};
}

Result<void> Xlsx::read_styles(const std::string& part)
{
    const pugi::xml_document document = TRY(m_package.read_xml(part));
    const pugi::xml_node styles = child(document, "styleSheet");
    for (const pugi::xml_node format : child(styles, "numFmts"))
        if (const auto id = parse_index(attribute(format, "numFmtId")))
            m_formats.define(*id, attribute(format, "formatCode"));
    for (const pugi::xml_node style : child(styles, "cellXfs"))
        if (local_name(style.name()) == "xf")
            m_formats.add_style(parse_index(attribute(style, "numFmtId")).value_or(0));
    return {};
}

Result<void> Xlsx::read_shared_strings(const std::string& part)
{
    const pugi::xml_document document = TRY(m_package.read_xml(part));
    for (const pugi::xml_node string : child(document, "sst"))
        if (local_name(string.name()) == "si")
            m_shared_strings.push_back(read_rich_text(string));
    return {};
}

Cell Xlsx::read_cell(pugi::xml_node node) const
{
    const std::string_view type = attribute(node, "t");
    if (type == "inlineStr")
        return read_rich_text(child(node, "is"));
    const std::string_view value = child(node, "v").child_value();
    if (value.empty())
        return {};
    if (type == "s") {
        const auto index = parse_index(value);
        return index ? shared_text(*index) : Cell();
    }
    if (type == "str")
        return decode_escapes(value);
    if (type == "b")
        return value == "1" || value == "true";
    if (type == "d")
        return IsoMoment{std::string(value)};
    const auto number = parse_number(value);
    if (type == "e" || !number)
        return std::string(value);
    return m_formats.to_cell(*number, parse_index(attribute(node, "s")).value_or(0));
}

Result<Rows> Xlsx::read_sheet(const std::string& part)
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
        next = {number && *number > 0 ? *number - 1 : next.row, 0};
        for (const pugi::xml_node cell : row) {
            if (local_name(cell.name()) != "c")
                continue;
            next = parse_reference(attribute(cell, "r")).value_or(next);
            TRY(grid.set(next.row, next.column, read_cell(cell)));
            ++next.column;
        }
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
