/// The screen "Avisos".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_alerts_screen(App& app, Ui& ui);

void stage_alerts_scenes(App& app); ///< for pictures, see servicios/escenas.h

} // namespace tendora
