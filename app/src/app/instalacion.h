/// The very first start: what is this computer?
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_install_choice(App& app, Ui& ui);

/// Marks the data folder as the till's. The program then has to start again.
Result<void> choose_till(const App& app);

} // namespace tendora
