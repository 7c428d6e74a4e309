/// The screen "Pagos".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_payments_screen(App& app, Ui& ui);

void stage_payments_scenes(App& app); ///< for pictures, see servicios/escenas.h

} // namespace tendora
