/// The way to the thirteen screens: the panel on the left, and the keys.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_nav_panel(App& app, Ui& ui);

/// F1 and F3 to F8. Silent while a dialog is open.
void handle_function_keys(App& app, Ui& ui);

/// Back to the sale when whoever acts on this screen has lost the right to see it.
void leave_forbidden_screen(App& app);

} // namespace tendora
