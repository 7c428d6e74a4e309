/// "Modificar el reporte": an administrator deletes a past ticket, or deletes or changes a movement, after a
/// warning and a confirmation.
#pragma once

#include "db/caja/caja.h"
#include "estado/app.h"
#include "estado/reportes.h"

namespace tendora {

// Either replaces the correction that is open.
void open_report_correction(App& app, CorrectionKind deletion, Id target_id);
void open_report_correction(App& app, const Movement& to_change);

/// The window, while a correction is open.
void draw_report_correction(App& app, Ui& ui);

} // namespace tendora
