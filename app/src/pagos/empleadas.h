/// The tab "Empleadas": a card for everybody who has a wage, and the last weeks of overtime and pay.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_employees(App& app, Ui& ui);

} // namespace tendora
