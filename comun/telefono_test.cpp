/*
 * Checks typed numbers and searches against the normal, shown and sought forms expected of them.
 */
#include "comun/telefono.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(Telefono, OnlyMexicosPrefixBeforeTenDigitsIsDropped)
{
    // "5212345678" has ten digits in all, so its 52 is no prefix; "5226141234567" has 13 but
    // begins with 522. Where the normal form has not ten digits, the typed text is shown, signs
    // included.
    const struct {
        std::string_view typed, normal, shown;
    } cases[] = {
        {"(614) 123-45 67", "6141234567", "614 123 4567"},
        {"+52 614 123 4567", "6141234567", "614 123 4567"},
        {"+52 1 614 123 4567", "6141234567", "614 123 4567"},
        {"5212345678", "5212345678", "521 234 5678"},
        {"52614123456", "52614123456", "52614123456"},
        {"5226141234567", "5226141234567", "5226141234567"},
        {"614-55", "61455", "614-55"},
        {"", "", ""},
    };
    for (const auto& [typed, normal, shown] : cases) {
        EXPECT_EQ(keep_phone_digits(typed), normal);
        EXPECT_EQ(format_phone(typed), shown);
    }
}

TEST(Telefono, APartIsSoughtByItsDigits)
{
    // "50%" holds a sign that no phone has and "-" holds no digit, so both stay as text.
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"614 555 0101", "6145550101"},
        {"+52 (614) 555-0101", "6145550101"},
        {"555 01", "55501"},
        {"Talla 3-4", "Talla 3-4"},
        {"50%", "50%"},
        {"-", "-"},
        {"", ""},
    };
    for (const auto& [search, sought] : cases)
        EXPECT_EQ(spell_sought_phone(search), sought);
}

} // namespace
} // namespace tendora
