/*
 * A scope becomes a WHERE text with numbered parameters, whose values stand in the order of those
 * numbers. The texts are constants, so ids and days reach SQL only as bound values.
 */
#include "web/datos/alcance.h"

#include "comun/turno.h"

namespace tendora::web {

ReadResult<Filter> sales_scope_filter(TillReader& till, const Scope& scope)
{
    if (const auto* days = std::get_if<Days>(&scope))
        return Filter{"s.created_at>=?1 AND s.created_at<=?2", {days->from(), days->to()}};
    const auto& [shift, cashier] = std::get<ShiftScope>(scope);
    // No shift is open, so the till is not asked for a first sale.
    if (shift == ShiftScope::none_open)
        return Filter{"FALSE", {}};
    // The id bound only narrows the search; `shift_id` still decides which sales belong.
    const std::int64_t first = TRY(first_possible_sale(till, shift));
    if (cashier)
        return Filter{"s.id>=?1 AND s.shift_id=?2 AND s.user_id=?3", {first, shift, *cashier}};
    return Filter{"s.id>=?1 AND s.shift_id=?2", {first, shift}};
}

Filter movement_scope_filter(const Scope& scope)
{
    if (const auto* days = std::get_if<Days>(&scope))
        return {"m.created_at>=?1 AND m.created_at<=?2", {days->from(), days->to()}};
    // With no open shift this binds -1, so no row is selected.
    const auto& [shift, cashier] = std::get<ShiftScope>(scope);
    if (cashier)
        return {"m.shift_id=?1 AND m.user_id=?2", {shift, *cashier}};
    return {"m.shift_id=?1", {shift}};
}

std::optional<std::int64_t> user_filter(const ActiveUser& user)
{
    return user.is_admin() ? std::nullopt : std::optional(user.id);
}

ReadResult<ShiftScope> find_cashier_scope(TillReader& till, std::int64_t cashier)
{
    const auto shift = TRY(find_open_shift_id(till));
    return ShiftScope{shift.value_or(ShiftScope::none_open), cashier};
}

} // namespace tendora::web
