#include "comun/hojas/delimitado.h"

#include <gtest/gtest.h>

namespace tendora::hojas {
namespace {

TEST(DelimitadoTest, detects_the_separator_in_the_first_line)
{
    const std::pair<const char*, char> cases[] = {
        {"a,b;c", ','}, {"a;b;c,d", ';'}, {"a\tb\tc,d,e", ','}, {"a;b\tc\n,,,", '\t'}, {"a", ','},
    };
    for (const auto& [text, delimiter] : cases)
        EXPECT_EQ(detect_delimiter(text), delimiter) << text;
}

TEST(DelimitadoTest, splits_cells)
{
    const std::pair<const char*, Rows> cases[] = {
        {"a,b\r\nc,d\re\n", {{"a", "b"}, {"c", "d"}, {"e"}}},
        {"\"a,\r\nb\",c", {{"a,\r\nb", "c"}}},
        {"\"di \"\"sí\"\"\",x\"y,z\"", {{"di \"sí\"", "xy,z"}}},
        {" a ,\"  \", \t\u00A0b", {{"a", "", "b"}}},
        {" , \n,\n\na", {{"a"}}},
        {"a,\"b\nc", {{"a", "b\nc"}}},
    };
    for (const auto& [text, rows] : cases)
        EXPECT_EQ(parse_delimited_text(text, ','), rows) << text;
}

TEST(DelimitadoTest, decodes_both_alphabets)
{
    EXPECT_EQ(decode_text("\uFEFF\uFEFFcafé \uFFFD"), "café \uFFFD");
    EXPECT_EQ(decode_text("caf\xE9 \xC3\xA9"), "café Ã©");
}

} // namespace
} // namespace tendora::hojas
