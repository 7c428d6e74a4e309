/// OpenDocument workbooks (ods).
#include "comun/fechas.h"
#include "comun/hojas/libro.h"
#include "comun/hojas/paquete.h"

#include <algorithm>

namespace tendora::hojas {
namespace {

// The limit holds for a whole cell. add_paragraph tests it between nodes, not inside one, so a
// text can end up longer by the last node added.
constexpr std::size_t longest_text = 65536;

/// Blanks count once; further ones are elements of their own.
void add_collapsed(std::string& text, std::string_view more)
{
    for (const char character : more) {
        const bool is_blank = character == ' ' || character == '\t' || character == '\n' || character == '\r';
        // Looking at the end of `text` instead of the last character of `more` lets the rule work
        // across calls: "a " from one span and " b" from the next give "a b". A blank at the very
        // start or after a line break is dropped.
        if (!is_blank)
            text += character;
        else if (!text.empty() && text.back() != ' ' && text.back() != '\n')
            text += ' ';
    }
}

void add_paragraph(std::string& text, pugi::xml_node paragraph)
{
    for (pugi::xml_node node = paragraph.first_child(); node && text.size() < longest_text;) {
        const std::string_view name = local_name(node.name());
        // Text inside spans and links arrives here too, because next_node goes down into them.
        if (node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata)
            add_collapsed(text, node.value());
        else if (name == "s")
            text.append(std::min<std::size_t>(parse_index(attribute(node, "c")).value_or(1), longest_text), ' ');
        else if (name == "tab")
            text += '\t';
        else if (name == "line-break")
            text += '\n';
        // The element is passed over together with its children, while the siblings behind it are
        // still visited. At the end of the paragraph next_node gives a null node, which ends the
        // loop.
        node = next_node(node, paragraph, name != "ruby-text"); // a hint for pronouncing a word
    }
}

std::string read_paragraphs(pugi::xml_node cell)
{
    std::string text;
    bool is_first = true;
    for (const pugi::xml_node paragraph : cell) {
        // Only direct children count, so the paragraphs of a note attached to the cell, which lie
        // one level deeper, stay out of its text.
        if (local_name(paragraph.name()) != "p")
            continue;
        // A flag and not a test for empty text, so that an empty first paragraph keeps its line:
        // "" and "a" give "\na".
        if (!is_first)
            text += '\n';
        is_first = false;
        add_paragraph(text, paragraph);
    }
    return text;
}

/// "PT10H30M00S" in days.
std::optional<double> parse_duration(std::string_view text)
{
    const bool is_negative = text.starts_with('-');
    text.remove_prefix(is_negative ? 1 : 0);
    if (!text.starts_with('P'))
        return std::nullopt;
    // Adds up seconds and divides once at the end: "PT10H30M00S" gives 36000 + 1800 + 0 = 37800,
    // and 37800 / 86400 = 0.4375 days.
    double seconds = 0;
    for (text.remove_prefix(1); !text.empty();) {
        if (text.front() == 'T') {
            text.remove_prefix(1);
            continue;
        }
        const std::size_t unit = text.find_first_not_of("0123456789.");
        const auto number = parse_number(text.substr(0, unit));
        // Digits without a unit behind them, as in "PT5", are refused here, before `unit` is used
        // as an index.
        if (unit == std::string_view::npos || !number)
            return std::nullopt;
        switch (text[unit]) {
        case 'D':
            seconds += *number * 86400;
            break;
        case 'H':
            seconds += *number * 3600;
            break;
        case 'M':
            seconds += *number * 60;
            break;
        case 'S':
            seconds += *number;
            break;
        default:
            return std::nullopt;
        }
        text.remove_prefix(unit + 1);
    }
    return (is_negative ? -seconds : seconds) / 86400;
}

// Counts days from 30 December 1899, so 1 January 1900 becomes 2. A date that can't be parsed
// stays in the cell as text.
Cell read_date(std::string_view text)
{
    constexpr std::size_t day_length = 10;
    const auto day = parse_stored_day(text.substr(0, day_length));
    if (!day)
        return std::string(text);
    return Moment{static_cast<double>(days_from_epoch(*day) - days_from_epoch({1899, 12, 30}))};
}

Cell read_cell(pugi::xml_node cell)
{
    // This attribute is asked for with its prefix, because calcext:value-type has the same local
    // name and attribute() would take whichever comes first.
    const std::string_view type = cell.attribute("office:value-type").value();
    if (type == "float" || type == "percentage" || type == "currency") {
        // A number that can't be parsed leaves the chain of cases and falls through to the
        // displayed paragraphs below, as does a duration.
        if (const auto number = parse_number(attribute(cell, "value")))
            return *number;
    } else if (type == "boolean") {
        return is_true(attribute(cell, "boolean-value"));
    } else if (type == "date") {
        return read_date(attribute(cell, "date-value"));
    } else if (type == "time") {
        if (const auto days = parse_duration(attribute(cell, "time-value")))
            return Moment{*days, true};
    } else if (const std::string_view text = attribute(cell, "string-value"); !text.empty()) {
        return std::string(text);
    }
    std::string text = read_paragraphs(cell);
    // LibreOffice's own errors, under the name that it gives them in Excel's formats.
    if (text.starts_with("Err:") && cell.attribute("calcext:value-type").value() == std::string_view("error"))
        return "#VALUE!";
    return text;
}

std::size_t repetitions(pugi::xml_node node, std::string_view name)
{
    // A count that is missing, zero or unreadable becomes 1, so each row and cell takes up at
    // least one place.
    return std::max(parse_index(attribute(node, name)).value_or(1), 1U);
}

// open() has to run first: it fills m_tables with handles into m_document, which is why the object
// keeps the document for as long as it lives.
class Ods : public Workbook {
public:
    explicit Ods(pugi::xml_document document) : m_document(std::move(document)) {}

    Result<void> open();
    std::size_t sheet_count() const override { return m_tables.size(); }
    Result<Rows> read_sheet(std::size_t index) override;

private:
    Result<void> read_row(pugi::xml_node row, std::size_t number);

    pugi::xml_document m_document;
    std::vector<pugi::xml_node> m_tables;
    Grid m_grid;
};

Result<void> Ods::open()
{
    // One check is enough for the three steps, since a lookup in a null node gives a null node
    // again.
    const pugi::xml_node spreadsheet = child(child(child(m_document, "document-content"), "body"), "spreadsheet");
    if (!spreadsheet)
        return damaged();
    for (const pugi::xml_node node : spreadsheet)
        if (local_name(node.name()) == "table")
            m_tables.push_back(node);
    return {};
}

Result<void> Ods::read_row(pugi::xml_node row, std::size_t number)
{
    const std::size_t height = repetitions(row, "number-rows-repeated");
    std::size_t column = 0;
    for (const pugi::xml_node cell : row) {
        const std::string_view name = local_name(cell.name());
        // Cells covered by a merged one still take up columns. Without them the cells to their
        // right would move left.
        if (name != "table-cell" && name != "covered-table-cell")
            continue;
        const std::size_t width = repetitions(cell, "number-columns-repeated");
        // Fills a whole block at once: a cell repeated 3 times in a row repeated 2 times, at row 4
        // and column 1, covers rows 4 to 5 and columns 1 to 3.
        TRY(m_grid.fill(number, column, height, width, read_cell(cell)));
        column += width;
    }
    return {};
}

Result<Rows> Ods::read_sheet(std::size_t index)
{
    const pugi::xml_node table = m_tables.at(index);
    m_grid = {};
    std::size_t number = 0;
    // Rows may lie in groups, and groups in groups.
    for (pugi::xml_node node = table.first_child(); node;) {
        const std::string_view name = local_name(node.name());
        if (name == "table-row") {
            TRY(read_row(node, number));
            // The same count that read_row used as height, so the next row starts right below the
            // block.
            number += repetitions(node, "number-rows-repeated");
        }
        // Only groups are entered. The inside of a row is left to read_row, so a table nested in a
        // cell adds no rows here.
        node = next_node(node, table,
                         name == "table-row-group" || name == "table-header-rows" || name == "table-rows");
    }
    return std::move(m_grid).take_rows();
}

} // namespace

Result<std::unique_ptr<Workbook>> open_ods(std::string_view file)
{
    Package package = TRY(Package::open(file));
    pugi::xml_document document = TRY(package.read_xml("content.xml"));
    // The document owns its text, so `file` is no longer needed once the workbook is returned.
    auto workbook = std::make_unique<Ods>(std::move(document));
    TRY(workbook->open());
    return workbook;
}

} // namespace tendora::hojas
