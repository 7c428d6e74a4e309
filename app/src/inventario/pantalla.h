/// The screen "Inventario".
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_inventory_screen(App& app, Ui& ui);

} // namespace tendora
