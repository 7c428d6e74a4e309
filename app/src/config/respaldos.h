/// The tab "Respaldos": where the daily copies go, a copy by hand, and those that can be restored.
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_backups_tab(App& app, Ui& ui);

} // namespace tendora
