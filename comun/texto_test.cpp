/*
 * Holds the text helpers to fixed examples: damaged UTF-8, Unicode case and blanks, field filters,
 * folding for search and import, customer zones and capitals in names. Most examples are pairs of
 * result and expectation, so a new case is usually one more row.
 */
#include "comun/texto.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

using Texts = std::vector<std::string>;

TEST(Text, SurvivesDamagedBytes)
{
    // A byte that can never occur, sequences cut short after one, two and three bytes, an encoded
    // surrogate, and continuation bytes without a lead before a sound ñ.
    for (const std::string_view damaged :
         {"\xff", "a\xc3", "\xe2\x82", "\xf0\x9f\x98", "\xed\xa0\x80", "\x80\x80ñ"}) {
        std::string rebuilt;
        for (std::size_t position = 0; position < damaged.size();)
            append_character(rebuilt, next_character(damaged, position));
        EXPECT_TRUE(rebuilt.contains("\ufffd")) << damaged;
        // Damage must count the same before and after its repair, so both readings have to split
        // the bytes at the same places.
        EXPECT_EQ(count_characters(damaged), count_characters(rebuilt));
        EXPECT_EQ(to_lower(damaged), damaged);
        EXPECT_EQ(trim(damaged), damaged);
        EXPECT_EQ(first_characters(damaged, 9), damaged);
        EXPECT_EQ(keep_name_chars(damaged), keep_name_chars(rebuilt));
        EXPECT_EQ(classify_customer_zone(damaged), classify_customer_zone(rebuilt));
        // A second pass must change nothing, even where the first has met damaged bytes.
        EXPECT_EQ(proper_case_name(proper_case_name(damaged)), proper_case_name(damaged));
    }
    std::string text;
    // A surrogate and the first value past Unicode's range: neither can be written as UTF-8, so
    // each gives one U+FFFD.
    append_character(text, 0xd800);
    append_character(text, 0x110000);
    EXPECT_EQ(text, "\ufffd\ufffd");
}

TEST(Text, KnowsUnicode)
{
    const std::pair<std::string, std::string_view> cases[] = {
        {to_upper("niño straße"), "NIÑO STRASSE"},
        {to_lower("ÁRBOL"), "árbol"},
        {std::string(trim("\u2003\t señora mía\u00a0\n")), "señora mía"},
        {std::string(trim(" \u00a0 ")), ""},
        {first_characters("ñandú", 2), "ña"},
        {first_characters("😀b", 1), "😀"},
        {join(split("a,,b,", ','), "|"), "a||b|"},
        {join(split_words("  uno\u00a0 dos\n"), "|"), "uno|dos"},
    };
    for (const auto& [result, expected] : cases)
        EXPECT_EQ(result, expected);
    EXPECT_EQ(count_characters("ñ😀"), 2U);
}

TEST(Text, FieldsKeepWhatTheyAllow)
{
    // Digits of other scripts and widths are no digits to these filters, which is why the third
    // row keeps just the plain 3.
    const std::pair<std::string, std::string_view> cases[] = {
        {keep_digits_max("(664) 123-45 67 ext. 89", 10), "6641234567"},
        {keep_digits_max("123", 0), ""},
        {keep_digits("１٢3"), "3"},
        {keep_name_chars("Blusa niña #2/ \"L\" *$5,0-.😀"), "Blusa niña 2 L *$5,0-."},
    };
    for (const auto& [kept, expected] : cases)
        EXPECT_EQ(kept, expected);
}

TEST(Text, MatchesWithoutAccents)
{
    // Ç stays ç here, while the search form below makes it a plain c: the import folding knows the
    // accents in its table and no others.
    EXPECT_EQ(fold_accents("Teléfono del NIÑO, Ç ß"), "telefono del nino, ç s");
    EXPECT_EQ(like_pattern(R"( 50%_\ )"), R"(%50\%\_\\%)");
    // A blank search leaves nothing between the wildcards, and so matches any text.
    EXPECT_EQ(like_pattern(" "), "%%");
    EXPECT_EQ(like_pattern(" 614 555 0101"), "%6145550101%");

    // Ø has no decomposition and merely becomes lower case, and ½ passes unchanged; the damaged
    // byte becomes U+FFFD instead of vanishing.
    for (const auto& [text, form] : {std::pair{"José PEÑA Güemes", "jose pena guemes"},
                                     {"Jose\u0301 PEN\u0303A", "jose pena"}, // as some computers write it
                                     {"Ana “LUPITA” O’Farrill", "ana lupita ofarrill"},
                                     {R"(Ana "Lupita" O'Farrill)", "ana lupita ofarrill"},
                                     {"Çelik Ǘ Ø 1½", "celik u ø 1½"},
                                     {"\xff Ñ", "\ufffd n"}})
        EXPECT_EQ(to_search_form(text), form);

    const Texts headers{"Nombre", "Teléfono"};
    EXPECT_EQ(find_column(headers, Texts{"tel", "nombre"}), 1U)
        << "the first keyword decides, not the first header";
    EXPECT_EQ(find_column(headers, Texts{"cliente", "nombre"}), 0U);
    EXPECT_EQ(find_column(headers, Texts{"cliente"}), std::nullopt);
}

TEST(Text, FilesCustomersByTheirInitial)
{
    // Digits and blanks before the first letter are passed over, so "2 Rosas" is filed under R; ""
    // and "123" have no letter and fall to the first zone.
    const std::pair<std::string_view, Texts> zones[] = {
        {"Zona 1 (A-I)", {"Ana", "inés", "Ángel", "Çelik", "", "123"}},
        {"Zona 2 (J-Q)", {"juan", "Ñico", "Quique"}},
        {"Zona 3 (R-Z)", {"Rosa", "úrsula", "Zoé", "2 Rosas"}},
    };
    for (const auto& [zone, names] : zones)
        for (const std::string& name : names)
            EXPECT_EQ(classify_customer_zone(name), zone) << name;
}

TEST(Text, NamesGetCapitals)
{
    // Hyphens start a new capital but blanks alone separate words, so "a-" and "-b" stay two
    // words. Capitals inside a word are left as typed.
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"  maría   del mar ", "María Del Mar"},
        {"élida", "Élida"},
        {"ana-lucía a- -b x--y", "Ana-Lucía A- -B X--Y"},
        {"mcDONALD PÉREZ", "McDONALD PÉREZ"},
        {"ßa", "SSa"},
        {" \u00a0", ""},
    };
    for (const auto& [typed, stored] : cases)
        EXPECT_EQ(proper_case_name(typed), stored);
}

} // namespace
} // namespace tendora
