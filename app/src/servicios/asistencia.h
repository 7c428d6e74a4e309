/// The window "Quién trabajó": who worked on a day, and the pay of those who get it on the spot.
#pragma once

#include "comun/fechas.h"
#include "estado/app.h"

namespace tendora {

/// Replaces the dialog that is open; with nobody to note, the status line says so.
void open_attendance_dialog(App& app, Date day);

/// After a cash cut, for an administrator of a shop in which somebody has a wage. Yesterday's shift may be closed
/// today: while nobody is noted on the day on which it was opened, the sheet is that day's, else today's.
void offer_attendance_of_shift(App& app, Id shift_id);

} // namespace tendora
