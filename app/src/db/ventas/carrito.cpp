/*
 * Does the arithmetic of a cart, checks it and turns it into draft text and back. The sums are
 * built from `line_gross` upwards with the bounded money functions, so a damaged draft can be
 * added up before it has been validated. Reading a draft is lenient line by line, and
 * `validate_cart` then decides whether its discounts can stay. The draft is a single database row
 * that is overwritten on each save.
 */
#include "db/ventas/carrito.h"

#include "comun/texto.h"
#include "db/base/lecturas.h"

#include <fmt/format.h>

#include <algorithm>
#include <iterator>

namespace tendora {
namespace {

// The first fault found is the one reported. Quantity and price come before the discount because
// its upper bound is computed from them.
Result<void> validate_line(const SaleItem& item)
{
    if (item.qty < 1 || item.qty > most_pieces_in_line)
        return invalid("La cantidad debe ser de 1 a 999 piezas.");
    if (item.price < 1 || item.price > highest_amount)
        return invalid("Cada pieza necesita un precio mayor a $0.");
    if (item.discount < 0 || item.discount > line_gross(item))
        return invalid("El descuento de una pieza no puede ser mayor a su precio.");
    if (trim(item.description).empty())
        return invalid("Cada pieza necesita una descripción.");
    return {};
}

/// Stricter than what people type: no blanks around it.
std::optional<std::int64_t> read_number(std::string_view field)
{
    return trim(field) == field ? parse_signed_int(field) : std::nullopt;
}

// Takes `D, discount` or `L, category, quantity, price, discount, description`, separated by tabs.
// Another first field or number of fields leaves the cart as it was, and a later `D` line replaces
// an earlier one.
void read_draft_line(Cart& cart, std::string_view line)
{
    std::vector<std::string> fields = split(line, '\t');
    if (fields.size() == 2 && fields[0] == "D")
        cart.discount = read_number(fields[1]).value_or(0);
    if (fields.size() != 6 || fields[0] != "L")
        return;
    // An unreadable quantity becomes 1, but an unreadable price becomes 0, which drops the line
    // below. Too large a quantity is let through here, so the line stays on the ticket to be
    // corrected.
    SaleItem item{
        .category_id = read_number(fields[1]),
        .description = std::move(fields[5]),
        .qty = read_number(fields[2]).value_or(1),
        .price = read_number(fields[3]).value_or(0),
        .discount = read_number(fields[4]).value_or(0),
    };
    if (item.qty >= 1 && item.price >= 1)
        cart.items.push_back(std::move(item));
}

} // namespace

SaleItem new_cart_line(std::optional<Id> category_id, std::string description, Cents price)
{
    return {.category_id = category_id, .description = std::move(description), .price = price};
}

void add_one_piece(SaleItem& line)
{
    ++line.qty;
    // Counted just on a discounted line; without a discount there is nothing to share out between
    // the pieces.
    line.undiscounted += line.discount > 0;
}

// With 3 pieces, 1 of them undiscounted, and a discount of 1000, taking off 2 removes the
// full-price piece first. `had` is then 2, one piece remains, and the discount becomes 1000 × 1/2
// = 500.
void take_off_pieces(SaleItem& line, std::int64_t pieces)
{
    const std::int64_t at_full_price = std::min(line.undiscounted, pieces);
    const std::int64_t had = line.qty - at_full_price;
    line.undiscounted -= at_full_price;
    line.qty -= pieces;
    line.discount = prorate(line.discount, line.qty, had);
}

CartTotal cart_total(const Cart& cart)
{
    CartTotal total;
    for (const SaleItem& item : cart.items) {
        total.gross = add_money(total.gross, line_gross(item));
        total.line_discounts = add_money(total.line_discounts, item.discount);
    }
    total.discounts = add_money(total.line_discounts, cart.discount);
    total.net = subtract_money(total.gross, total.discounts);
    return total;
}

Cents line_gross(const SaleItem& item)
{
    return multiply_money(item.price, item.qty);
}

Cents line_amount(const SaleItem& item)
{
    return subtract_money(line_gross(item), item.discount);
}

Cents lines_amount(std::span<const SaleItem> items)
{
    Cents sum = 0;
    for (const SaleItem& item : items)
        sum = add_money(sum, line_amount(item));
    return sum;
}

std::int64_t count_pieces(std::span<const SaleItem> items)
{
    std::int64_t pieces = 0;
    for (const SaleItem& item : items)
        pieces = add_money(pieces, item.qty);
    return pieces;
}

bool exceeds_discount_limit(Cents discounts, Cents gross, std::int64_t limit_percent)
{
    // Whole cents are above a share exactly when they are above its whole part.
    return limit_percent > 0 && gross > 0 && discounts > truncated_percent(gross, limit_percent);
}

Result<void> validate_cart(const Cart& cart)
{
    if (cart.items.empty())
        return invalid("Agrega al menos una pieza.");
    for (const SaleItem& item : cart.items)
        TRY(validate_line(item));
    // Comes after the lines, so the sum it compares with is made of amounts that have passed their
    // own checks.
    if (cart.discount < 0 || cart.discount > lines_amount(cart.items))
        return invalid("El descuento del ticket no puede ser mayor al total.");
    return {};
}

std::string format_draft(const Cart& cart)
{
    std::string text = fmt::format("D\t{}\n", cart.discount);
    for (const SaleItem& item : cart.items) {
        fmt::format_to(std::back_inserter(text), "L\t{}\t{}\t{}\t{}\t",
                       item.category_id ? std::to_string(*item.category_id) : "", item.qty, item.price,
                       item.discount);
        // Tabs and line breaks separate fields and lines in the draft, so inside a description
        // they become blanks.
        for (const char character : item.description)
            text += character == '\t' || character == '\n' ? ' ' : character;
        text += '\n';
    }
    return text;
}

Result<std::string> load_draft(Db& db)
{
    const auto draft = TRY(db.maybe_value<std::string>("SELECT data FROM draft WHERE id=1"));
    return draft.value_or("");
}

Result<void> save_draft(Db& db, std::string_view text)
{
    const std::int64_t changes_before = db.total_changes();
    TRY(db.run("INSERT INTO draft(id,data) VALUES(1,?1) ON CONFLICT(id) DO UPDATE SET data=excluded.data", text));
    // Remembered reads would otherwise be dropped at each save of the draft. Exactly the changes
    // of this statement are excused, so those of other writes still count.
    db.memory().ignore_changes(db.total_changes() - changes_before);
    return {};
}

Result<void> empty_sold_draft(Db& db, CartSource source)
{
    // Writes the text of an empty cart over the draft. A sale from elsewhere must leave the till's
    // ticket alone.
    return source == CartSource::Draft ? save_draft(db, format_draft({})) : Result<void>();
}

Cart parse_draft(std::string_view text)
{
    Cart cart;
    for (std::string& line : split(text, '\n')) {
        if (line.ends_with('\r'))
            line.pop_back();
        read_draft_line(cart, line);
    }
    // An empty cart is invalid too, so a discount without lines does not survive.
    if (!validate_cart(cart)) {
        cart.discount = 0;
        for (SaleItem& item : cart.items)
            item.discount = 0;
    }
    return cart;
}

} // namespace tendora
