/// The screen "Créditos".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_credits_screen(App& app, Ui& ui);

void stage_credits_scenes(App& app); ///< for pictures, see servicios/escenas.h

} // namespace tendora
