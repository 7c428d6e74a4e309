/*
 * Reads the categories for the stock list and for the charge screen. Both queries end in the same
 * text, so they show the same rows in the same order.
 */
#include "web/datos/catalogo.h"

#include <fmt/core.h>

namespace tendora::web {
namespace {

constexpr std::string_view on_sale = "FROM categories WHERE active=1 AND auto=0 ORDER BY sort, name";

} // namespace

ReadResult<std::vector<InventoryRow>> list_inventory(TillReader& till, std::int64_t default_minimum)
{
    const auto read = [&](const Row& row) {
        const std::int64_t stock = row.integer(4);
        const std::int64_t minimum = row.integer(5);
        // A minimum above 0 wins over the default: with a default of 5, a stock of 3 is low at
        // minimum 0 but not at minimum 2. Equal counts as low.
        return InventoryRow{row.integer(0),
                            row.text(1),
                            row.text(2),
                            format_money(row.integer(3)),
                            stock,
                            minimum,
                            stock <= (minimum > 0 ? minimum : default_minimum)};
    };
    // An empty text replaces a missing barcode column, so the later column numbers hold.
    return till.rows(fmt::format("SELECT id, name, {}, price, stock, min_stock {}",
                                 till.has_category_barcode ? "barcode" : "''", on_sale),
                     read);
}

ReadResult<std::vector<ChargeItem>> list_active_categories(TillReader& till)
{
    return till.rows(fmt::format("SELECT id, name, price, stock {}", on_sale), [](const Row& row) {
        return ChargeItem{row.integer(0), row.text(1), row.integer(2), format_money(row.integer(2)),
                          row.integer(3)};
    });
}

} // namespace tendora::web
