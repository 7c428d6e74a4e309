/// The till locks itself when nobody has used it for a while.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// Once a picture, while somebody is logged in.
void lock_when_idle(App& app, Ui& ui);

void draw_lock_panel(App& app, Ui& ui);

} // namespace tendora
