/// The tab "General": the shop's name, its receipts, printer, drawer and lock.
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_general_tab(App& app, Ui& ui);

} // namespace tendora
