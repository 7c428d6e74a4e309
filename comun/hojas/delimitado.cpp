/*
 * Decodes the bytes of a delimited file, picks its delimiter and splits it into trimmed cells. The
 * steps build on one another: detection and parsing both expect the decoded text, and parsing
 * needs the detected sign. The parsing loop tracks whether it is inside quotes, while Parser holds
 * the unfinished cell and row and drops rows that are blank throughout.
 */
#include "comun/hojas/delimitado.h"

#include "comun/texto.h"

#include <algorithm>

namespace tendora::hojas {
namespace {

// Indexed by byte - 0x80, so all 32 places must stay filled; the escaped ones remain control
// characters.
constexpr std::u32string_view windows_signs = U"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ";

class Parser {
public:
    void add(char character) { m_field += character; }

    /// Only at a cell's start: in `Pantalón 32"` it is an inch.
    bool opens_quotes()
    {
        // A cell can open quotes once. In `"y,z" a"` the last quote is therefore text, even where
        // the quoted part was blank and the field still looks empty.
        const bool opens = !m_was_quoted && trim(m_field).empty();
        m_was_quoted = m_was_quoted || opens;
        return opens;
    }

    void end_field()
    {
        m_row.emplace_back(trim(m_field));
        m_field.clear();
        m_was_quoted = false;
    }

    void end_row()
    {
        end_field();
        if (std::ranges::any_of(m_row, [](const std::string& cell) { return !cell.empty(); }))
            m_rows.push_back(std::move(m_row));
        // A moved-from vector has no promised content, and a blank row was not moved at all, so
        // both cases need the clear.
        m_row.clear();
    }

    Rows take_rows() { return std::move(m_rows); }

private:
    std::string m_field;
    bool m_was_quoted = false;
    std::vector<std::string> m_row;
    Rows m_rows;
};

} // namespace

std::string decode_text(std::string_view bytes, Alphabet other)
{
    constexpr std::string_view byte_order_mark = "\uFEFF";
    // UTF-8 is tried first because the single-byte alphabets accept any bytes and could not be
    // ruled out. One invalid sequence sends the whole text to the other alphabet.
    if (is_valid_utf8(bytes)) {
        while (bytes.starts_with(byte_order_mark))
            bytes.remove_prefix(byte_order_mark.size());
        return std::string(bytes);
    }
    std::string text;
    for (const char byte : bytes) {
        const char32_t character = static_cast<unsigned char>(byte);
        const bool is_sign = other == Alphabet::Windows1252 && character >= 0x80 && character < 0xA0;
        // Outside the signs a byte's value is its code point: 0xE9 is é, while 0x92 becomes ’ in
        // Windows-1252.
        append_character(text, is_sign ? windows_signs[character - 0x80] : character);
    }
    return text;
}

char detect_delimiter(std::string_view text)
{
    const std::size_t first = std::min(text.find_first_of(";\t,"), text.size());
    const std::size_t start = text.substr(0, first).rfind('\n') + 1; // without any, npos + 1 is 0
    const std::string_view first_line = text.substr(start, text.find('\n', first) - start);
    char best = ';';
    for (const char candidate : {'\t', ','})
        if (std::ranges::count(first_line, candidate) >= std::ranges::count(first_line, best))
            best = candidate;
    return best;
}

Rows parse_delimited_text(std::string_view text, char delimiter)
{
    Parser parser;
    bool quoted = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char character = text[i];
        const char next = i + 1 < text.size() ? text[i + 1] : '\0';
        if (quoted && character == '"') {
            if (next == '"') {
                parser.add('"');
                ++i;
            } else {
                quoted = false;
            }
        } else if (quoted) {
            parser.add(character);
        } else if (character == '"' && parser.opens_quotes()) {
            quoted = true;
        } else if (character == delimiter) {
            parser.end_field();
        } else if (character == '\n' || character == '\r') {
            parser.end_row();
            // Takes "\r\n" as one line end; a lone "\r" ends a row too.
            if (character == '\r' && next == '\n')
                ++i;
        } else {
            parser.add(character);
        }
    }
    // Closes a last line without a line end, or an unclosed quote. After a final line end it makes
    // a blank row, which is dropped.
    parser.end_row();
    return parser.take_rows();
}

} // namespace tendora::hojas
