/// The window "Quién trabajó": who worked on a day, and the pay of those who get it on the spot.
#pragma once

#include "db/pagos/asistencia.h"
#include "db/usuarios/usuarios.h"
#include "estado/app.h"
#include "gui/ui.h"

#include <string>
#include <vector>

namespace tendora {

struct AttendanceDialogRow {
    AttendanceRow row; ///< as it was read
    std::string pay_text;
    bool worked = true;
    bool pay_now = false;
};

struct AttendanceDialog {
    static constexpr Right needs = Permission::Users;

    Date day;
    std::vector<AttendanceDialogRow> rows;
    std::string source;
    std::string error;
};
bool draw_dialog(AttendanceDialog& dialog, App& app, Ui& ui);

/// Replaces the dialog that is open; with nobody to note, the status line says so.
void open_attendance_dialog(App& app, Date day);

/// After a cash cut, for an administrator of a shop in which somebody has a wage. Yesterday's shift may be closed
/// today: while nobody is noted on the day on which it was opened, the sheet is that day's, else today's.
void offer_attendance_of_shift(App& app, Id shift_id);

} // namespace tendora
