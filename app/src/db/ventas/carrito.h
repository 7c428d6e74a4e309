/// The ticket in progress: its sums, its one validation, and the text in which it survives a restart.
#pragma once

#include "comun/error.h"
#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

inline constexpr std::int64_t most_pieces_in_line = 999;

struct Cart {
    std::vector<SaleItem> items;
    Cents discount = 0; ///< on the whole ticket, after those of the lines

    bool operator==(const Cart&) const = default;
};

SaleItem new_cart_line(std::optional<Id> category_id, std::string description, Cents price); ///< one piece

void add_one_piece(SaleItem& line); ///< at full price

/// No more than the line has. Pieces at full price go first; the others take their share of the discount along.
void take_off_pieces(SaleItem& line, std::int64_t pieces);

// -- sums; none overflows, whatever a damaged draft held

struct CartTotal {
    Cents gross = 0;
    Cents line_discounts = 0;
    Cents discounts = 0; ///< of the lines and of the ticket
    Cents net = 0;       ///< what the customer pays

    bool operator==(const CartTotal&) const = default;
};

CartTotal cart_total(const Cart& cart);
Cents line_gross(const SaleItem& item);
Cents line_amount(const SaleItem& item);             ///< less its discount
Cents lines_amount(std::span<const SaleItem> items); ///< before the ticket's discount
std::int64_t count_pieces(std::span<const SaleItem> items);

/// Whether `discounts` are more than that share of `gross`. A limit of 0 or below is none.
bool exceeds_discount_limit(Cents discounts, Cents gross, std::int64_t limit_percent);

/// Every sale and every layaway passes through here.
Result<void> validate_cart(const Cart& cart);

// -- the draft: the text in which the till's ticket in progress is kept

Result<std::string> load_draft(Db& db);                 ///< as last saved; empty when there is none
Result<void> save_draft(Db& db, std::string_view text); ///< the screens' reads stay remembered

std::string format_draft(const Cart& cart);

/// Leaves out what it cannot read. A cart that is not valid loses its discounts and keeps its lines.
Cart parse_draft(std::string_view text);

/// Whether a cart is the till's ticket in progress.
enum class CartSource { Elsewhere, Draft };

/// In the transaction that sells the cart: whenever the power fails, a ticket is either sold or comes back.
Result<void> empty_sold_draft(Db& db, CartSource source);

} // namespace tendora
