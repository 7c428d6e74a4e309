#include "comun/telefono.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(Telefono, OnlyMexicosPrefixBeforeTenDigitsIsDropped)
{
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

} // namespace
} // namespace tendora
