/// Days on a screen that go with the calendar: "Hoy" is another day in the morning, and the till stays on.
#pragma once

#include "comun/fechas.h"

#include <string>
#include <utility>

namespace tendora {

enum class Preset { Today, Yesterday, ThisWeek, ThisMonth };

std::pair<Date, Date> days_of(Preset preset); ///< both included

/// Of the two texts that a screen keeps for the first and the last day of its period.
struct FollowedPeriod {
    Preset preset = Preset::Today;
    std::pair<std::string, std::string> written = write_days(Preset::Today); ///< other days were chosen by hand

    /// Call it before the texts are read. Days that were chosen by hand stay, but today's is "Hoy".
    void keep_up(std::string& first, std::string& last);

    void choose(Preset chosen, std::string& first, std::string& last);

    static std::pair<std::string, std::string> write_days(Preset preset);
};

} // namespace tendora
