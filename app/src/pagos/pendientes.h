/// The card "Pendientes": wages that are due, and what else must not be forgotten.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_pending_pays_card(App& app, Ui& ui); ///< nothing when nothing is pending

} // namespace tendora
