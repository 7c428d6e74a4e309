/// The records that all parts of the store share.
#pragma once

#include "comun/dinero.h"

#include <cstdint>
#include <optional>
#include <string>

namespace tendora {

using Id = std::int64_t;

inline constexpr std::int64_t no_limit = -1; ///< for lists that are asked for so many rows at most

/// A member of the staff; every write names the one who acts.
struct User {
    Id id = 0;
    std::string name;
    std::string role; ///< "admin" or "empleada"; any other text is an employee too
    bool active = true;
    bool male = false; ///< chooses the wording of texts

    bool is_admin() const { return role == "admin"; }
    bool operator==(const User&) const = default;
};

/// A line of a ticket or of a layaway.
struct SaleItem {
    std::optional<Id> category_id; ///< none: a piece at a free price
    std::string description;
    std::int64_t qty = 1;
    Cents price = 0; ///< of one piece
    Cents discount = 0;
    std::int64_t undiscounted = 0; ///< pieces that "+" added after the discount; only a ticket in progress knows

    bool operator==(const SaleItem&) const = default;
};

} // namespace tendora
