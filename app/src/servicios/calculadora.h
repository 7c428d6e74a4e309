/// The calculator's window; its result goes to the field that the screen is filling.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// `keys_elsewhere`: another window has the keyboard.
void draw_calculator_window(App& app, Ui& ui, bool keys_elsewhere);

} // namespace tendora
