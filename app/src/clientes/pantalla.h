/// The screen "Clientes".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_customers_screen(App& app, Ui& ui);

void stage_customers_scenes(App& app); ///< for pictures, see servicios/escenas.h

} // namespace tendora
