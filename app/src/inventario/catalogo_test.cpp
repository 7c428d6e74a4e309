/*
 * Checks the catalogue's rows, their sorting and the low stock rule on four fixed categories.
 * `order` runs the same two steps as the card, listing and then sorting, and returns only ids, so
 * that a case can be written as a short list.
 */
#include "inventario/catalogo.h"
#include "servicios/categoria.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

// The cases lean on these ties and edges: 1 and 3 differ in name only by accent and case, 2 is
// inactive with a negative stock, 3 stands exactly at its minimum, and 4 leaves its minimum unset.
const std::vector<Category> categories{
    {.id = 1, .name = "árbol", .price = 300'00, .stock = 4, .min_stock = 3, .letter = "a"},
    {.id = 2, .name = "Zapato", .price = 100'00, .stock = -1, .min_stock = 1, .active = false},
    {.id = 3, .name = "Arbol", .price = 200'00, .stock = 3, .min_stock = 3},
    {.id = 4, .name = "Ñandú", .price = 50'00, .stock = 0},
};

std::vector<Id> order(bool show_inactive, SortState state)
{
    std::vector<CatalogueRow> rows = list_catalogue_rows(categories, show_inactive);
    sort_catalogue_rows(rows, state);
    std::vector<Id> ids;
    for (const CatalogueRow& row : rows)
        ids.push_back(row.category->id);
    return ids;
}

TEST(Catalogue, InactiveCategoriesMoveNobodysKey)
{
    for (const bool show_inactive : {false, true}) {
        const std::vector<CatalogueRow> rows = list_catalogue_rows(categories, show_inactive);
        ASSERT_EQ(rows.size(), show_inactive ? 4 : 3);
        // The last category is third among the active ones, so its key is 3 even with four rows.
        EXPECT_EQ(rows.back().key, "3");
        EXPECT_EQ(rows[1].key, show_inactive ? "" : "2");
    }
}

TEST(Catalogue, SortsByEveryColumn)
{
    const struct {
        // The index of the column as the table counts it: 0 is the key, 6 the state.
        int column;
        bool descending;
        std::vector<Id> ids;
    } cases[] = {
        {0, false, {2, 1, 3, 4}},                           // without a key comes first
        {1, false, {2, 3, 4, 1}}, {2, false, {1, 3, 2, 4}}, // equal names keep their order, both ways
        {2, true, {4, 2, 1, 3}},  {3, false, {4, 2, 3, 1}}, {4, false, {2, 4, 3, 1}},
        {5, true, {1, 3, 2, 4}},  {6, false, {1, 3, 4, 2}},
    };
    for (const auto& [column, descending, ids] : cases)
        EXPECT_EQ(order(true, {column, descending}), ids) << column;
}

TEST(Catalogue, StockIsLowFromTheMinimumDown)
{
    EXPECT_FALSE(is_stock_low(categories[0]));
    EXPECT_TRUE(is_stock_low(categories[1]));
    EXPECT_TRUE(is_stock_low(categories[2]));
    EXPECT_FALSE(is_stock_low(categories[3])) << "a minimum of 0 never warns";
}

} // namespace
} // namespace tendora
