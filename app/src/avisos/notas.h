/// A notice from the till to the administrators' phones, followed until somebody has seen it. The frame calls all
/// four in every picture; without a web part they do nothing.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// The status line tells who saw a notice, and warns once of one that nobody sees.
void track_till_notices(App& app, Ui& ui);

void draw_notify_admin_button(App& app, Ui& ui); ///< in the top bar
void draw_notice_banner(App& app, Ui& ui);       ///< cut off the top of the region
void draw_notice_dialog(App& app, Ui& ui);

} // namespace tendora
