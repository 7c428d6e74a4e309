/// The calculator's window; its result goes to the field that the screen is filling.
#pragma once

#include "estado/app.h"
#include "estado/calculadora.h"
#include "gui/ui.h"

namespace tendora {

/// It takes the keyboard when it opens; a sale gets it back when it closes.
void toggle_calculator(App& app, Context& context);

/// `keys_elsewhere`: another window has the keyboard.
void draw_calculator_window(App& app, Ui& ui, bool keys_elsewhere);

} // namespace tendora
