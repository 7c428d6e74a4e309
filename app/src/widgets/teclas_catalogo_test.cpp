/*
 * Checks the key names at both ends of each range: plain digits, digits with Shift, and the empty
 * text for places beyond them.
 */
#include "widgets/teclas_catalogo.h"

#include <gtest/gtest.h>

#include <string_view>

namespace tendora {
namespace {

TEST(CatalogueKeys, NameTheFirstNineteenPlaces)
{
    const struct {
        std::size_t place;
        std::string_view key;
    } cases[] = {{0, "1"}, {8, "9"}, {9, "0"}, {10, "Mayús+1"}, {18, "Mayús+9"}, {19, ""}, {500, ""}};
    for (const auto& [place, key] : cases)
        EXPECT_EQ(format_catalogue_key(place), key) << place;
}

} // namespace
} // namespace tendora
