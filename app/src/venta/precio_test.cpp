/*
 * Pins how typed text is read as free prices and as categories, with tables that pair the text
 * with its meaning. Refused texts are listed as well as accepted ones, and a failing row prints
 * what was typed.
 */
#include "venta/precio.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(FreePrice, ReadsPricesQuantitiesAndLetters)
{
    // Prices are in cents, with the last separator before the cents: 1'250'50 is $1,250.50.
    // "1000*150" shows the smaller number counting, and "2.5*150" the larger one, because 2.5
    // can't count pieces.
    const std::pair<const char*, FreePrice> cases[]{{"150", {1, 150'00}},       {"$1,250.50", {1, 1'250'50}},
                                                    {"3*150", {3, 150'00}},     {"150*3", {3, 150'00}},
                                                    {"3 X 150", {3, 150'00}},   {"2*1", {1, 2'00}},
                                                    {"2.5*150", {150, 2'50}},   {"1000*150", {150, 1'000'00}},
                                                    {"150A", {1, 150'00, 'a'}}, {"2x150 b", {2, 150'00, 'b'}}};
    for (const auto& [typed, meant] : cases)
        EXPECT_EQ(parse_free_price(typed), meant) << typed;
    // Among these, "2*3*4" fails because the first star splits it and "3*4" is no amount, and
    // "1000*1500" because 1000 is too many pieces for a line.
    for (const char* typed : {"", "a", "0", "2.5*1.5", "a150", "150x", "x150", "0*150", "-2*150", "1000*1500",
                              "123456789", "3*", "2*3*4", "150ñ"})
        EXPECT_EQ(parse_free_price(typed), std::nullopt) << typed;
}

TEST(CategoryByText, TakesOnlyWhatCanMeanOneCategory)
{
    // The names overlap on purpose: "talon" is inside two of them, and "blus" begins two. "Caña"
    // stands before "Cana", so a search that started with the looser form would take the wrong one
    // for "cana". One barcode has spaces around it that the typed code lacks.
    const std::vector<Category> categories{{.name = "Blusa"},
                                           {.name = "Blusón"},
                                           {.name = "Pantalón", .barcode = " 6141234567 "},
                                           {.name = "Moño", .barcode = "Ab-1"},
                                           {.name = "Falda pantalonera"},
                                           {.name = "Caña"},
                                           {.name = "Cana"}};
    // An empty meaning stands for nothing found. "ab-1" shows that the case of a barcode counts,
    // unlike that of a name.
    const std::pair<const char*, const char*> cases[]{{"blusa", "1 Blusa"},
                                                      {"BLUSON", "1 Blusón"},
                                                      {"pan", "1 Pantalón"},
                                                      {"nera", "1 Falda pantalonera"},
                                                      {"3*blusa", "3 Blusa"},
                                                      {"moñ * 12", "12 Moño"},
                                                      {"6141234567", "1 Pantalón"},
                                                      {"2*Ab-1", "2 Moño"},
                                                      {"blus", ""},
                                                      {"talon", ""},
                                                      {"mono", "1 Moño"},
                                                      {"cana", "1 Cana"},
                                                      {"ab-1", ""},
                                                      {"m", ""},
                                                      {"blusa*0", ""},
                                                      {"1000*blusa", ""},
                                                      {"*", ""}};
    for (const auto& [typed, meant] : cases) {
        const auto found = find_category_pieces(categories, typed);
        // Quantity and name are joined so that one comparison checks both and also covers the
        // empty result.
        EXPECT_EQ(found ? fmt::format("{} {}", found->qty, found->category->name) : "", meant) << typed;
    }
}

} // namespace
} // namespace tendora
