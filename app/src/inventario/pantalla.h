/// The screen "Inventario".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_inventory_screen(App& app, Ui& ui);

void stage_inventory_scenes(App& app); ///< for pictures, see servicios/escenas.h

} // namespace tendora
