/*
 * Turns the word chosen on the phone into a first day, a last day and the caption that names them.
 * The named periods are worked out from the `today` that the caller passes; only "rango" goes
 * through the checks on two given dates, whose failures come back as sentences for the user.
 */
#include "web/datos/periodo.h"

#include <fmt/core.h>

namespace tendora::web {
namespace {

// A distance, not a count of days: 1 January 2024 to 1 January 2025 is 366 and passes.
constexpr std::int64_t most_days_apart = 366;

ReportPeriod one_day(std::string_view name, Date day)
{
    return {fmt::format("{}, {}", name, date_to_display(day)), day, day};
}

ReportPeriod several_days(std::string_view opening, Date start, Date end)
{
    return {fmt::format("{} {} al {}", opening, date_to_display(start), date_to_display(end)), start, end};
}

std::optional<Date> parse_bare_day(const std::optional<std::string>& text)
{
    // A text with a space is refused before parsing, so "2024-01-01 x" counts as no date.
    return text && !text->contains(' ') ? parse_stored_day(*text) : std::nullopt;
}

Result<ReportPeriod> chosen_range(std::optional<Date> start, std::optional<Date> end)
{
    if (!start || !end)
        return invalid("Elige las dos fechas del rango.");
    // Equal dates pass and give a range of one day.
    if (*start > *end)
        return invalid("La fecha inicial debe ser antes de la final.");
    if (days_from_epoch(*end) - days_from_epoch(*start) > most_days_apart)
        return invalid("El rango puede ser de un año como máximo.");
    return several_days("Del", *start, *end);
}

} // namespace

Result<ReportPeriod> parse_report_period(std::string_view periodo, const std::optional<std::string>& desde,
                                         const std::optional<std::string>& hasta, Date today)
{
    if (periodo.empty() || periodo == "hoy")
        return one_day("Hoy", today);
    if (periodo == "ayer")
        return one_day("Ayer", add_days(today, -1));
    if (periodo == "semana")
        return several_days("Esta semana, del", monday_of(today), today);
    if (periodo == "mes")
        return several_days("Este mes, del", {today.year, today.month, 1}, today);
    if (periodo == "rango")
        return chosen_range(parse_bare_day(desde), parse_bare_day(hasta));
    return invalid("Periodo no válido.");
}

} // namespace tendora::web
