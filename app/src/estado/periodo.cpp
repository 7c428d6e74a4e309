/*
 * Turns a preset into days and keeps a screen's two date texts in step with the calendar. The
 * texts shown are compared with those last written: if equal, the preset is worked out again for
 * today, so "Hoy" moves on after midnight.
 */
#include "estado/periodo.h"

#include <tuple>

namespace tendora {

std::pair<Date, Date> days_of(Preset preset)
{
    const Date today = local_today();
    switch (preset) {
    case Preset::Today:
        break;
    case Preset::Yesterday:
        return {add_days(today, -1), add_days(today, -1)};
    case Preset::ThisWeek:
        // Ends today, not on Sunday: on a Wednesday it is three days, Monday to Wednesday.
        return {monday_of(today), today};
    case Preset::ThisMonth:
        return {{today.year, today.month, 1}, today};
    }
    return {today, today};
}

std::pair<std::string, std::string> FollowedPeriod::write_days(Preset preset)
{
    const auto [first, last] = days_of(preset);
    return {date_to_display(first), date_to_display(last)};
}

void FollowedPeriod::keep_up(std::string& first, std::string& last)
{
    const std::pair shown(first, last);
    if (shown == written)
        choose(preset, first, last);
    else if (shown == write_days(Preset::Today))
        choose(Preset::Today, first, last);
    else
        written = {}; // else the day that "Hoy" was could never be chosen
}

void FollowedPeriod::choose(Preset chosen, std::string& first, std::string& last)
{
    preset = chosen;
    written = write_days(chosen);
    std::tie(first, last) = written;
}

} // namespace tendora
