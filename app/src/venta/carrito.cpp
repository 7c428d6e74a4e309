/*
 * Holds the operations that change the ticket in progress, all of them on the shared `app.sale`.
 * They differ in how they treat undo: removing a line or emptying the ticket saves a snapshot
 * first, adding pieces puts them into an existing snapshot as well, and changing a quantity by one
 * drops it. Whatever lowers the lines' amount here also brings the ticket's discount back under
 * it.
 */
#include "venta/carrito.h"

#include "estado/venta.h"
#include "servicios/sesion.h"
#include "servicios/ticket_en_curso.h"

#include <algorithm>
#include <utility>

namespace tendora {

namespace {

void clamp_ticket_discount(Cart& cart)
{
    // With a discount of 200.00 and lines that fall to 180.00, the discount becomes 180.00; a
    // negative sum counts as 0.
    cart.discount = std::min(cart.discount, std::max<Cents>(lines_amount(cart.items), 0));
}

/// Returns the place of the line that the pieces have joined or begun.
std::size_t join_pieces(std::vector<SaleItem>& items, const SaleItem& pieces, bool are_typed)
{
    // A line with a discount is never joined, or the new pieces would share in it. For catalogue
    // pieces the description is not compared: category and price are enough.
    auto line = std::ranges::find_if(items, [&](const SaleItem& item) {
        return item.category_id == pieces.category_id && item.price == pieces.price && item.discount == 0 &&
               (!are_typed || item.description == pieces.description);
    });
    if (line == items.end())
        line = items.insert(line, pieces);
    else
        line->qty = add_money(line->qty, pieces.qty);
    if (are_typed)
        line->qty = std::min(line->qty, most_pieces_in_line);
    return static_cast<std::size_t>(line - items.begin());
}

void add_pieces(App& app, const SaleItem& pieces, bool are_typed)
{
    SaleState& sale = app.sale;
    if (sale.undo_snapshot) // or undoing would take them away
        join_pieces(sale.undo_snapshot->cart.items, pieces, are_typed);
    // The place must come from the cart on the screen; in the snapshot the same pieces may stand
    // elsewhere.
    sale.line_to_reveal = join_pieces(sale.cart.items, pieces, are_typed);
    app.focus_price_entry = true;
}

} // namespace

void add_category_piece(App& app, const Category& category, std::int64_t qty)
{
    add_pieces(app, {.category_id = category.id, .description = category.name, .qty = qty, .price = category.price},
               false);
}

void add_typed_pieces(App& app, const SaleItem& pieces)
{
    add_pieces(app, pieces, true);
}

void add_free_price_piece(App& app, Cents price, std::int64_t qty)
{
    add_typed_pieces(app, {.description = std::string(free_piece_name), .qty = qty, .price = price});
}

void increase_cart_line(App& app, std::size_t line)
{
    // The caller must give the place of an existing line; it is not checked here or in the two
    // functions below.
    SaleItem& item = app.sale.cart.items[line];
    if (item.qty >= most_pieces_in_line)
        return;
    add_one_piece(item);
    app.sale.undo_snapshot.reset(); // or undoing would take the piece away
}

void decrease_cart_line(App& app, std::size_t line)
{
    Cart& cart = app.sale.cart;
    // The last piece goes by way of `remove_cart_line`, so unlike the other steps down it can be
    // undone.
    if (cart.items[line].qty < 2)
        return remove_cart_line(app, line);
    take_off_pieces(cart.items[line], 1);
    clamp_ticket_discount(cart);
    app.sale.undo_snapshot.reset(); // or undoing would bring the piece back
}

void remove_cart_line(App& app, std::size_t line)
{
    // Must come before the line is erased, or the snapshot would lack it.
    save_undo_snapshot(app, "quitar pieza");
    Cart& cart = app.sale.cart;
    app.sale.renaming_line.reset();
    cart.items.erase(cart.items.begin() + static_cast<std::ptrdiff_t>(line));
    clamp_ticket_discount(cart);
}

void empty_ticket(App& app)
{
    save_undo_snapshot(app, "vaciar ticket");
    app.sale.cart = {};
    app.sale.price_entry.clear();
    app.sale.sale_customer.reset();
    app.sale.renaming_line.reset();
    set_status(app, "Ticket vaciado.");
}

Cart take_sold_ticket(App& app)
{
    SaleState& sale = app.sale;
    Cart sold = std::exchange(sale.cart, {});
    // Has to be asked before `pending_exchange` is reset below. After an exchange `interrupted` is
    // kept.
    if (!sale.pending_exchange)
        sale.interrupted.clear();
    sale.price_entry.clear(); // refused, or it would be on the ticket
    sale.sale_customer.reset();
    sale.pending_exchange.reset();
    sale.undo_snapshot.reset();
    sale.saved_draft = {}; // the sale has emptied it
    return sold;
}

void clamp_discounts(Cart& cart)
{
    // Lines first, because the limit for the ticket's discount is worked out from them.
    for (SaleItem& item : cart.items)
        item.discount = std::min(item.discount, line_gross(item));
    clamp_ticket_discount(cart);
}

} // namespace tendora
