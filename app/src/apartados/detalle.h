/// The right side of "Apartados": the chosen customer's layaways, one of them in full, and what may be done with
/// it.
#pragma once

#include "db/apartados/apartados.h"
#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// The chosen one or, once that has left the tab, the customer's first; null when there is none.
const Layaway* settle_chosen_layaway(App& app);

void draw_layaway_detail_panel(App& app, Ui& ui);

} // namespace tendora
