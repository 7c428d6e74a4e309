/// The very first start: what is this computer?
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_install_choice(App& app, Ui& ui);

// After either, the program has to start again.

Result<void> choose_till(const App& app);       ///< marks the data folder as the till's
Result<void> choose_connection(const App& app); ///< keeps the address and the key of `App::install` in it

} // namespace tendora
