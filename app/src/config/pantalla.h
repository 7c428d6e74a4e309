/// The screen "Configuración".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_settings_screen(App& app, Ui& ui);

void stage_settings_scenes(App& app); ///< for pictures, see servicios/escenas.h

} // namespace tendora
