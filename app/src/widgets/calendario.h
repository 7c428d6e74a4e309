/// What a date button opens: one month, Monday first, in which a click chooses.
#pragma once

#include "comun/fechas.h"
#include "gui/ui.h"

#include <optional>

namespace tendora {

inline constexpr float calendar_width = 292;

/// `month` is the first day of the month that is shown. Returns whether the user chose a date or cleared it.
bool calendar_popup(Ui& ui, Date& month, std::optional<Date>& date, bool allow_clear);

} // namespace tendora
