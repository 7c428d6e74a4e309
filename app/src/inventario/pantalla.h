/// The screen "Inventario".
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_inventory_screen(App& app, Ui& ui);

} // namespace tendora
