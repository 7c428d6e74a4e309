/// Exchanges: pieces that come back from an earlier cash ticket become a credit on the new one.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

namespace tendora {

struct ReturnedPiece {
    std::int64_t line = 0; ///< place among the earlier ticket's lines, from 0
    std::int64_t qty = 0;

    bool operator==(const ReturnedPiece&) const = default;
};

/// An exchange waiting to be charged. It goes through as it was offered, or not at all.
struct ExchangeReturn {
    std::vector<ReturnedPiece> pieces;
    Id sale_id = 0;
    Cents credit = 0; ///< as shown to the seller

    // What tells the ticket from another that has been given its number since
    std::string sold_at{};
    std::vector<SaleItem> lines{};

    /// The administrator who allowed it. Only the take-back acts with that right, not the rest of the sale.
    std::optional<User> approver{};

    bool operator==(const ExchangeReturn&) const = default;
};

struct TicketAfterReturn {
    std::vector<SaleItem> lines; ///< all of them in their order; one that came back whole has 0 pieces
    Cents discount = 0;
    Cents credit = 0;
};

/// What a ticket with these lines, discount and total is left with. Discounts shrink in proportion.
Result<TicketAfterReturn> check_returned_pieces(std::span<const SaleItem> lines, Cents discount, Cents total,
                                                std::span<const ReturnedPiece> pieces);

/// Only reads, and asks neither for a right nor what kind of ticket it is.
Result<ExchangeReturn> offer_exchange(Db& db, Id sale_id, const std::vector<ReturnedPiece>& pieces);

/// In the transaction of the new sale: the earlier ticket shrinks, its payments stay, and the pieces go back to
/// stock. Returns the credit. The ticket's day is the screen's business.
Result<Cents> take_back_exchange_items(Db& db, const User& user, const ExchangeReturn& exchange);

} // namespace tendora
