/*
 * Builds small xls workbooks byte by byte in memory and checks what open_xls makes of them. The
 * helpers return strings, so records are joined with "+"; compound_file wraps the finished stream,
 * and read_xls opens it and hands back the rows of sheet 0 or the error. The tests cover shared
 * texts split over several records, cells that are cut short or point at nothing, and formulas
 * stored under the number 0x406.
 */
#include "comun/hojas/libro.h"

#include <gtest/gtest.h>

namespace tendora::hojas {
namespace {

using namespace std::string_literals;

template <class... Numbers>
std::string bytes(Numbers... numbers)
{
    // The raw memory of the arguments is joined in order, so the type of an argument sets the
    // width of its field: a bare 1 fills four bytes, a std::uint16_t two. The result has the byte
    // order of the machine that runs the test.
    return (std::string(reinterpret_cast<const char*>(&numbers), sizeof(numbers)) + ...);
}

std::string record(std::uint16_t type, const std::string& data = "")
{
    return bytes(type, static_cast<std::uint16_t>(data.size())) + data;
}

std::string continuation(const std::string& data)
{
    return record(0x3C, data);
}

/// In the first row.
std::string cell(std::uint16_t type, std::uint16_t column, const std::string& value)
{
    return record(type, bytes(std::uint16_t{0}, column, std::uint16_t{0}) + value);
}

std::string shared_text(std::uint16_t column, std::uint32_t index)
{
    return cell(0xFD, column, bytes(index));
}

/// Three sectors: their table, the folder, and the stream "Book".
std::string compound_file(const std::string& stream)
{
    constexpr std::uint32_t none = 0xFFFFFFFF;
    // The header fills the first 512 bytes, so sector n begins at 512 * (n + 1): the table at 512,
    // the folder at 1024, and the stream, appended at the end, at 1536 as sector 2.
    std::string file(3 * 512, '\0');
    const auto put = [&](std::size_t place, const std::string& data) { file.replace(place, data.size(), data); };
    put(0, "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1");
    put(30, "\x09\0\x06\0"s);               // sizes of the sectors
    put(48, bytes(1, 0, 0, none, 0, none)); // the folder's sector; no small streams, no longer table
    put(512, bytes(none, none, none));      // no chain goes on
    put(1024 + 76, bytes(1));               // the root's child
    put(1152, "B\0o\0o\0k\0"s);
    // Ten bytes of name, which is "Book" and its closing zero in two-byte units.
    put(1152 + 64, "\x0A\0\x02\0"s + bytes(none, none, none));
    put(1152 + 116, bytes(2, static_cast<std::uint32_t>(stream.size())));
    return file + stream;
}

Result<Rows> read_xls(const std::string& strings, const std::string& continuations, const std::string& cells)
{
    const std::string start = record(0x809, "\0\x06"s);
    const std::string end = record(0x0A);
    // Run twice: the first pass, with position 0, only measures. The position has a fixed width,
    // so the second pass is just as long and the sheet begins right behind it.
    const auto globals = [&](std::size_t sheet_position) {
        return start + record(0x85, bytes(static_cast<std::uint32_t>(sheet_position), std::uint16_t{0})) +
               record(0xFC, bytes(0, 0) + strings) + continuations + end;
    };
    const std::string file = compound_file(globals(globals(0).size()) + start + cells + end);
    return open_xls(file).value()->read_sheet(0);
}

TEST(XlsTest, reads_texts_across_pieces_that_hold_nothing)
{
    // A length of two bytes, a flag byte, then the letters. A piece that goes on inside a text
    // starts with a flag byte of its own, 1 meaning two bytes a letter, as in the last case.
    const std::string luz = "\x03\0\0Luz"s;
    const std::pair<std::string, std::string> cases[] = {
        {"\x03\0\0Ana"s, continuation("") + continuation(luz)},
        {"\x03\0\0Ana"s, continuation("\0"s) + continuation(luz)},
        {"\x03\0\0A"s, continuation("") + continuation("\0na"s + luz)},
        {"\x03\0\0A"s, continuation("\0"s) + continuation("\x01n\0a\0"s + luz)},
    };
    for (const auto& [strings, continuations] : cases)
        EXPECT_EQ(read_xls(strings, continuations, shared_text(0, 0) + shared_text(1, 1)), (Rows{{"Ana", "Luz"}}));
}

TEST(XlsTest, refuses_a_cell_whose_text_is_missing)
{
    // Index 1 asks for a second text where there is one; the good cell before it doesn't save the
    // sheet.
    EXPECT_EQ(read_xls("\x03\0\0Ana"s, "", shared_text(0, 0) + shared_text(1, 1)), damaged());
}

TEST(XlsTest, refuses_a_cell_that_ends_before_its_value)
{
    for (const std::uint16_t type : {0x203, 0x27E, 0x205, 0xFD, 0x06})
        EXPECT_EQ(read_xls("\x03\0\0Ana"s, "", cell(type, 0, "")), damaged()) << type;
}

TEST(XlsTest, reads_formulas_under_their_older_number)
{
    // The closing 0xFFFF says that these eight bytes are no number; the text comes in the record
    // behind the formula.
    const std::string gives_text = "\0\0\0\0\0\0\xFF\xFF"s;
    EXPECT_EQ(
        read_xls("", "", cell(0x406, 0, bytes(12.5)) + cell(0x406, 1, gives_text) + record(0x207, "\x03\0\0Ana"s)),
        (Rows{{"12.50", "Ana"}}));
}

} // namespace
} // namespace tendora::hojas
