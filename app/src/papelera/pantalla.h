/// The screen "Papelera".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_trash_screen(App& app, Ui& ui);

void stage_trash_scenes(App& app); ///< for pictures, see servicios/escenas.h

} // namespace tendora
