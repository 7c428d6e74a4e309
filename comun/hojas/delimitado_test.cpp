/*
 * Checks delimiter detection, cell splitting and decoding on short texts, among them ties, stray
 * quotes and mixed encodings.
 */
#include "comun/hojas/delimitado.h"

#include <gtest/gtest.h>

namespace tendora::hojas {
namespace {

TEST(DelimitadoTest, detects_the_separator_in_the_first_line_with_any)
{
    // Two tabs and two commas tie, and the comma wins. Lines without a separator, such as the
    // title "Lista", are passed over, and later lines have no say.
    const std::pair<const char*, char> cases[] = {
        {"a,b;c", ','},        {"a;b;c,d", ';'}, {"a\tb\tc,d,e", ','},
        {"a;b\tc\n,,,", '\t'}, {"a", ','},       {"Lista\r\n\na;b\nc,d,e", ';'},
    };
    for (const auto& [text, delimiter] : cases)
        EXPECT_EQ(detect_delimiter(text), delimiter) << text;
}

TEST(DelimitadoTest, splits_cells)
{
    // Line ends inside quotes stay in the cell, inch marks stay text, and an unclosed quote
    // swallows the rest.
    const std::pair<const char*, Rows> cases[] = {
        {"a,b\r\nc,d\re\n", {{"a", "b"}, {"c", "d"}, {"e"}}},
        {"\"a,\r\nb\",c", {{"a,\r\nb", "c"}}},
        {"\"di \"\"sí\"\"\", \"y,z\" a\"", {{"di \"sí\"", "y,z a\""}}},
        {"Pantalón 32\",9\nFalda 30\",8", {{"Pantalón 32\"", "9"}, {"Falda 30\"", "8"}}},
        {" a ,\"  \", \t\u00A0b", {{"a", "", "b"}}},
        {" , \n,\n\na", {{"a"}}},
        {"a,\"b\nc", {{"a", "b\nc"}}},
    };
    for (const auto& [text, rows] : cases)
        EXPECT_EQ(parse_delimited_text(text, ','), rows) << text;
}

TEST(DelimitadoTest, decodes_both_alphabets)
{
    using enum Alphabet;
    EXPECT_EQ(decode_text("\uFEFF\uFEFFcafé \uFFFD", Windows1252), "café \uFFFD");
    // The lone 0xE9 makes the whole text invalid as UTF-8, so the valid pair C3 A9 is also read
    // byte by byte, as Ã©.
    EXPECT_EQ(decode_text("caf\xE9 \xC3\xA9 O\x92Hara \x96 \x80\x9F\x81", Windows1252),
              "café Ã© O’Hara – €Ÿ\u0081");
    EXPECT_EQ(decode_text("caf\xE9 \x80", Iso8859_1), "café \u0080");
}

} // namespace
} // namespace tendora::hojas
