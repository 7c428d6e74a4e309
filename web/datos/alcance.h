/// Which sales and movements a page covers, and the conditions that select them.
#pragma once

#include "comun/fechas.h"
#include "web/datos/usuarios.h"

namespace tendora::web {

struct Days {
    Date first;
    Date last;

    std::string from() const { return to_stored_day(first) + " 00:00:00"; }
    std::string to() const { return end_of_day(to_stored_day(last)); }
};

struct ShiftScope {
    static constexpr std::int64_t none_open = -1; ///< selects nothing

    std::int64_t shift = none_open;
    std::optional<std::int64_t> cashier; ///< none: everybody's
};

using Scope = std::variant<Days, ShiftScope>;

/// A constant text for WHERE, and what its parameters are bound to.
struct Filter {
    std::string_view clause;
    std::vector<SqlValue> values;
};

ReadResult<Filter> sales_scope_filter(TillReader& till, const Scope& scope); ///< over sales `s`
Filter movement_scope_filter(const Scope& scope);                            ///< over movements `m`

/// Whose rows this user may see: none for an administrator, who sees everybody's.
std::optional<std::int64_t> user_filter(const ActiveUser& user);

/// What the cashier did in the shift that is open.
ReadResult<ShiftScope> find_cashier_scope(TillReader& till, std::int64_t cashier);

inline constexpr std::string_view own_sales_caption = "Tus ventas del turno actual";

} // namespace tendora::web
