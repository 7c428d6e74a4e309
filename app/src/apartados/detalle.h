/// The right side of "Apartados": the chosen customer's layaways, one of them in full, and what may be done with
/// it.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_layaway_detail_panel(App& app, Ui& ui);

} // namespace tendora
