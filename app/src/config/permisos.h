/// The tab "Permisos y avisos": the rules by which the shop works.
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_permissions_tab(App& app, Ui& ui);

} // namespace tendora
