/// The right side of "Cobrar": the last change, the customer, the total, the ways to charge it, and its lines.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_cart_panel(App& app, Ui& ui);

} // namespace tendora
