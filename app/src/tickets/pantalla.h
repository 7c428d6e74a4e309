/// The screen "Tickets".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_tickets_screen(App& app, Ui& ui);

void stage_tickets_scenes(App& app); ///< for pictures, see servicios/escenas.h

} // namespace tendora
