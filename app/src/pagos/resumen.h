/// The tab "Resumen del mes": what really remained of a month.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_month_summary(App& app, Ui& ui);

} // namespace tendora
