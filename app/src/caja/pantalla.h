/// The screen "Caja y corte".
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_cash_screen(App& app, Ui& ui);

} // namespace tendora
