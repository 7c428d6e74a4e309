/// The bars above and below every screen.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

inline constexpr float top_bar_height = 54;
void draw_top_bar(App& app, Ui& ui);

void draw_status_bar(App& app, Ui& ui);

/// Messages leave after a few seconds.
void expire_status(App& app, Ui& ui);

} // namespace tendora
