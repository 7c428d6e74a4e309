/// One picture of the program.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void update_app(App& app, Ui& ui);

} // namespace tendora
