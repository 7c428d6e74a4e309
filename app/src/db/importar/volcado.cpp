/*
 * Turns the text of a MySQL dump into columns and rows in one pass. The reading helpers take a
 * string_view by reference and cut what they have read off its front, so the view itself is the
 * reading position and calls must follow the order of the text. parse_sql_dump cuts off one
 * statement at a time and hands table definitions to read_table_definition and added rows to
 * read_rows, which both write into the same DumpTables. Unclosed strings and comments run to the
 * end of the text and raise no error.
 */
#include "db/importar/volcado.h"

#include "comun/texto.h"

#include <algorithm>
#include <array>

namespace tendora {
namespace {

// In small letters, because take_table_name lowers a name before it looks here.
constexpr std::array<std::string_view, 4> kept_tables = {"cliente", "venta", "abono", "c_forma_pago"};

// -- Taking pieces off the front of a text

std::string_view take(std::string_view& text, std::size_t count)
{
    // substr stops at the end of the text, so a count that is too large, even npos from a failed
    // find, takes all there is. remove_prefix has no such limit and needs the real size.
    const std::string_view taken = text.substr(0, count);
    text.remove_prefix(taken.size());
    return taken;
}

bool take_sign(std::string_view& text, char sign)
{
    return !take(text, text.starts_with(sign) ? 1 : 0).empty();
}

/// What stands before `end`, which goes too; without it, all there is.
std::string_view take_until(std::string_view& text, std::string_view end)
{
    // Without `end` the first take empties the text, and the second then takes nothing.
    const std::string_view taken = take(text, text.find(end));
    take(text, end.size());
    return taken;
}

std::string_view take_while(std::string_view& text, bool (*belongs)(char32_t))
{
    // `next` runs one character ahead of `end`, so the first character that does not belong stays
    // in the text, however many bytes it has.
    std::size_t end = 0;
    for (std::size_t next = 0; end < text.size() && belongs(next_character(text, next));)
        end = next;
    return take(text, end);
}

void skip_white_space(std::string_view& text)
{
    take_while(text, is_white_space);
}

bool is_same_word(std::string_view a, std::string_view b)
{
    return std::ranges::equal(a, b, {}, lower_ascii_letter, lower_ascii_letter);
}

bool take_keyword(std::string_view& text, std::string_view keyword)
{
    // take sits behind && so that the text moves only on a match.
    return is_same_word(text.substr(0, keyword.size()), keyword) && !take(text, keyword.size()).empty();
}

// -- Statements

bool skip_comment(std::string_view& text)
{
    const bool is_line = text.starts_with("--");
    if (!is_line && !text.starts_with("/*"))
        return false;
    take(text, 2);
    take_until(text, is_line ? "\n" : "*/");
    return true;
}

/// Starts behind the opening quote.
void skip_string(std::string_view& text, char quote)
{
    // A backslash skips the sign after it too, so `end` may pass the end of the text by one; take
    // allows for that. A doubled quote ends the string here, and the second one opens the next,
    // which leads to the same place.
    std::size_t end = 0;
    while (end < text.size() && text[end] != quote)
        end += text[end] == '\\' ? 2 : 1;
    take(text, end + 1);
}

/// Without the blanks and comments before it and the semicolon behind.
std::string_view take_statement(std::string_view& text)
{
    do
        skip_white_space(text);
    while (skip_comment(text));

    // `rest` only scouts for the semicolon; the statement is then cut from `text` in one piece,
    // inner comments included. Comments are tried before single signs, so an apostrophe in one
    // opens no string.
    std::string_view rest = text;
    while (!rest.empty() && rest.front() != ';') {
        if (skip_comment(rest))
            continue;
        const char sign = take(rest, 1).front();
        if (sign == '\'' || sign == '"')
            skip_string(rest, sign);
        else if (sign == '`')
            take_until(rest, "`");
    }
    const std::string_view statement = take(text, text.size() - rest.size());
    take_sign(text, ';');
    return statement;
}

// -- Names

/// Takes the identifier off the text.
std::string_view parse_sql_identifier(std::string_view& text)
{
    skip_white_space(text);
    if (take_sign(text, '`'))
        return take_until(text, "`");
    // The dot belongs, so `db.venta` comes off whole and take_table_name can cut it behind the
    // last dot.
    return take_while(text, [](char32_t sign) { return is_letter_or_number(sign) || sign == '_' || sign == '.'; });
}

/// Nothing for a table that is not kept.
std::optional<std::string> take_table_name(std::string_view& text)
{
    const std::string_view identifier = parse_sql_identifier(text);
    // Without a dot rfind gives npos, and npos + 1 is 0: the whole name.
    std::string name = to_lower(identifier.substr(identifier.rfind('.') + 1));
    if (std::ranges::find(kept_tables, name) == kept_tables.end())
        return std::nullopt;
    return name;
}

std::vector<std::string> read_column_list(std::string_view list)
{
    std::vector<std::string> names = split(list, ',');
    for (std::string& name : names) {
        name = std::string(trim(name));
        // A name of nothing but backquotes becomes empty: npos + 1 is 0, and all of it is erased.
        name.erase(name.find_last_not_of('`') + 1);
        name.erase(0, name.find_first_not_of('`'));
    }
    return names;
}

std::optional<std::size_t> find_dump_column(const DumpTable& table, std::string_view name)
{
    for (std::size_t place = 0; place < table.columns.size(); ++place)
        if (is_same_word(table.columns[place], name))
            return place;
    return std::nullopt;
}

// -- Values

char unescape(char letter)
{
    // Both lists go by place and must keep the same order. A letter not listed stands for itself,
    // which covers \' and \\.
    constexpr std::string_view letters = "0Znrt";
    constexpr std::array meanings = {'\0', '\x1A', '\n', '\r', '\t'};
    const std::size_t place = letters.find(letter);
    return place == letters.npos ? letter : meanings[place];
}

/// Starts behind the opening quote.
std::string take_string_value(std::string_view& text)
{
    std::string value;
    for (;;) {
        value += take(text, text.find_first_of("'\\"));
        // A backslash at the very end of the text is kept as it is. In the next branch the first
        // take_sign removes a quote and the second asks whether it was doubled: O''Brien gives
        // O'Brien, while a single quote ends the value.
        if (take_sign(text, '\\'))
            value += text.empty() ? '\\' : unescape(take(text, 1).front());
        else if (take_sign(text, '\'') && take_sign(text, '\''))
            value += '\'';
        else
            return value;
    }
}

std::optional<std::string> take_value(std::string_view& text)
{
    if (take_sign(text, '\''))
        return take_string_value(text);
    const std::string_view bare = trim(take(text, text.find_first_of(",)")));
    // Only the bare word is NULL; the quoted text 'NULL' was returned above as a string.
    if (is_same_word(bare, "null"))
        return std::nullopt;
    return std::string(bare);
}

/// Starts behind the opening parenthesis.
DumpRow take_tuple(std::string_view& text)
{
    DumpRow row;
    // Each round takes at least one sign, so the loop ends on broken input too. Two commas in a
    // row give an empty text, and () gives a row without cells.
    for (skip_white_space(text); !text.empty() && !take_sign(text, ')'); skip_white_space(text)) {
        if (text.starts_with('_')) { // the name of an alphabet: _utf8mb4'…'
            take_while(text, [](char32_t sign) { return !is_white_space(sign) && sign != '\''; });
            continue;
        }
        row.push_back(take_value(text));
        skip_white_space(text);
        take_sign(text, ',');
    }
    return row;
}

std::vector<DumpRow> read_tuples(std::string_view text)
{
    std::vector<DumpRow> rows;
    // Jumping to the next parenthesis passes over the commas, blanks and comments between tuples.
    for (take(text, text.find('(')); take_sign(text, '('); take(text, text.find('(')))
        rows.push_back(take_tuple(text));
    return rows;
}

/// From the order of the listed columns to the table's.
void reorder_cells(std::vector<DumpRow>& rows, const std::vector<std::string>& listed, const DumpTable& table)
{
    // For each place in the table, the place in the list that fills it. With the table Id, nota,
    // total and the list TOTAL, ajena, id this is 2, none, 0, so (5,6,7) becomes 7, NULL, 5. A
    // place serves one column at most, so no cell is moved twice.
    std::vector<std::optional<std::size_t>> sources(table.columns.size());
    for (std::size_t source = 0; source < listed.size(); ++source)
        if (const auto place = find_dump_column(table, listed[source]))
            sources[*place] = source;
    for (DumpRow& row : rows) {
        DumpRow ordered(sources.size());
        for (std::size_t place = 0; place < sources.size(); ++place)
            if (sources[place] && *sources[place] < row.size())
                ordered[place] = std::move(row[*sources[place]]);
        row = std::move(ordered);
    }
}

// -- The two kinds of statement, each from behind its keyword

void read_table_definition(DumpTables& tables, std::string_view text)
{
    skip_white_space(text);
    take_keyword(text, "if not exists");
    const auto name = take_table_name(text);
    // The first columns known for a table stay, whether from a definition or from the list of an
    // earlier INSERT.
    if (!name || !tables[*name].columns.empty())
        return;
    // Goes line by line, as mysqldump writes: a line that begins with a backquote is a column, and
    // keys and constraints begin with a word.
    while (!text.empty()) {
        std::string_view line = trim(take_until(text, "\n"));
        if (line.starts_with('`'))
            tables[*name].columns.emplace_back(parse_sql_identifier(line));
    }
}

void read_rows(DumpTables& tables, std::string_view text)
{
    const auto name = take_table_name(text);
    if (!name)
        return;
    text = trim(text);
    const auto listed = take_sign(text, '(') ? read_column_list(take_until(text, ")")) : std::vector<std::string>();
    // Searched behind the list, so that a column called `values` is not taken for the keyword.
    const auto values = find_end_of_keyword(text, "values");
    if (!values)
        return;

    std::vector<DumpRow> rows = read_tuples(text.substr(*values));
    DumpTable& table = tables[*name];
    if (table.columns.empty()) {
        table.columns = listed;
    } else if (!listed.empty() && listed != table.columns) {
        // Thousands of columns times thousands of empty tuples: a few kilobytes would fill the memory.
        constexpr std::size_t most_cells_a_byte = 64;
        if (rows.size() * table.columns.size() > most_cells_a_byte * text.size())
            return;
        reorder_cells(rows, listed, table);
    }
    // Appended, because a dump may spread one table over many statements.
    std::ranges::move(rows, std::back_inserter(table.rows));
}

} // namespace

DumpTables parse_sql_dump(std::string_view text)
{
    // Keywords count only near the start of a statement, so words inside later values decide
    // nothing. Lowering ASCII letters keeps the number of bytes, which is why places found in
    // `head` also fit `statement`.
    constexpr std::size_t head_length = 40;
    DumpTables tables;
    while (!text.empty()) {
        const std::string_view statement = take_statement(text);
        const std::string head = to_ascii_lower(first_characters(statement, head_length));
        const bool adds_rows = head.starts_with("insert") || head.starts_with("replace");
        if (const auto definition = find_end_of_keyword(head, "create table"))
            read_table_definition(tables, statement.substr(*definition));
        else if (const auto rows = find_end_of_keyword(head, "into"); rows && adds_rows)
            read_rows(tables, statement.substr(*rows));
    }
    return tables;
}

std::string_view dump_cell(const DumpTable& table, const DumpRow& row, std::string_view column)
{
    // The result points into `row` and lives no longer than it does.
    const auto place = find_dump_column(table, column);
    return place && *place < row.size() && row[*place] ? std::string_view(*row[*place]) : "";
}

std::optional<std::size_t> find_end_of_keyword(std::string_view text, std::string_view keyword)
{
    const auto found = std::ranges::search(text, keyword, {}, lower_ascii_letter);
    if (found.empty())
        return std::nullopt;
    // Counted from the start of `text`: for "into" in "INSERT INTO venta" it is 11.
    return found.end() - text.begin();
}

} // namespace tendora
