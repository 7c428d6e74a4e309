/// The left part of "Tickets": the counts, the filters and the table.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_tickets_list(App& app, Ui& ui);

} // namespace tendora
