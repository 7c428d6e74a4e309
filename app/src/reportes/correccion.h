/// "Modificar el reporte": an administrator deletes a past ticket, or deletes or changes a movement, after a
/// warning and a confirmation.
#pragma once

#include "db/caja/caja.h"
#include "estado/app.h"
#include "estado/reportes.h"

#include <string>

namespace tendora {

// Either replaces the correction that is open.
void open_report_correction(App& app, CorrectionKind deletion, Id target_id, std::string made_at);
void open_report_correction(App& app, const Movement& to_change);

} // namespace tendora
