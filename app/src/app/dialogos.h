/// The windows over the screen.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// Draws whatever is open, the most urgent on top.
void draw_dialogs(App& app, Ui& ui);

/// Whether any of them has the keyboard.
bool dialog_open(const App& app);

} // namespace tendora
