/// What changes the ticket in progress.
#pragma once

#include "db/inventario/inventario.h"
#include "db/ventas/carrito.h"
#include "estado/app.h"

namespace tendora {

inline constexpr std::string_view free_piece_name = "Prenda";

// Pieces join the first line of their kind and price that has no discount.

void add_category_piece(App& app, const Category& category, std::int64_t qty = 1);
void add_typed_pieces(App& app, const SaleItem& pieces); ///< the line must have their name too; it stops at 999
void add_free_price_piece(App& app, Cents price, std::int64_t qty = 1);

void increase_cart_line(App& app, std::size_t line);
void decrease_cart_line(App& app, std::size_t line); ///< its last piece takes the line with it
void remove_cart_line(App& app, std::size_t line);
void empty_ticket(App& app);

/// The ticket is in the books: returns it, and leaves nothing by which it could be sold again.
Cart take_sold_ticket(App& app);

/// No discount stays above what it is taken from.
void clamp_discounts(Cart& cart);

} // namespace tendora
