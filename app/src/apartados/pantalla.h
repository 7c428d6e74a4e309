/// The screen "Apartados".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_layaways_screen(App& app, Ui& ui);

void stage_layaways_scenes(App& app); ///< for pictures, see servicios/escenas.h

} // namespace tendora
