/// The screen "Caja y corte".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_cash_screen(App& app, Ui& ui);

void stage_cash_scenes(App& app); ///< for pictures, see servicios/escenas.h

} // namespace tendora
