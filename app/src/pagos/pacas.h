/// The tab "Pacas": bales bought, and what is owed for them.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_packs(App& app, Ui& ui);

} // namespace tendora
