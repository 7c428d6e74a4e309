/// The screen "Cobrar".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_sale_screen(App& app, Ui& ui);

void stage_sale_scenes(App& app); ///< for pictures, see servicios/escenas.h

} // namespace tendora
