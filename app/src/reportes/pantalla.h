/// The screen "Reportes".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_reports_screen(App& app, Ui& ui);

void stage_reports_scenes(App& app); ///< for pictures, see servicios/escenas.h

} // namespace tendora
