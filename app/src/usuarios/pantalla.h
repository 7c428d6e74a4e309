/// The screen "Usuarios".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_users_screen(App& app, Ui& ui);

void stage_users_scenes(App& app); ///< for pictures, see servicios/escenas.h

} // namespace tendora
