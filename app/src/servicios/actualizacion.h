/// What the till shows of a new version. It never changes in the middle of a shift: only a cut brings the offer.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// Every picture in which the shop's data is open: a trial goes on, and its end is told once.
void poll_update(App& app, Ui& ui);

/// In the bottom bar, while a version is ready.
void draw_update_note(const App& app, Ui& bar);

void offer_ready_update(App& app); ///< after a cut

/// "Hay una versión nueva de Tendora", once the cut's other questions are answered.
void draw_update_offer(App& app, Ui& ui);

} // namespace tendora
