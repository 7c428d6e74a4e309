/*
 * Counts a term in whole days from today's local date and puts the result into Spanish words;
 * `describe_due_date` builds on the other two functions.
 */
#include "comun/vencimiento.h"

#include "comun/fechas.h"

#include <fmt/format.h>

namespace tendora {

std::optional<std::int64_t> days_until(std::string_view stored)
{
    // The first ten characters hold the day, so a time behind them has no influence; a shorter
    // text is taken whole.
    const auto day = parse_stored_day(stored.substr(0, 10));
    if (!day)
        return std::nullopt;
    return days_from_epoch(*day) - days_from_epoch(local_today());
}

std::string describe_days_left(std::int64_t days)
{
    if (days < 0)
        return fmt::format("venció hace {} días", -days);
    if (days == 0)
        return "vence hoy";
    return days == 1 ? "falta 1 día" : fmt::format("faltan {} días", days);
}

DueDateText describe_due_date(std::string_view start, std::int64_t days)
{
    const auto until_start = days_until(start);
    // A start 25 days ago with a term of 30 gives -25 + 30 = 5 days left. The due date is then
    // counted from today too, not from the start.
    const std::int64_t left = until_start.value_or(0) + days;
    return {
        .due_text = until_start ? day_text_to_display(date_in_days(left)) : "",
        .relative_text = describe_days_left(left),
        .overdue = left < 1,
        .days_left = left,
    };
}

} // namespace tendora
