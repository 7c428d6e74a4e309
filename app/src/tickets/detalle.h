/// The right part of "Tickets": the chosen ticket or layaway, and what may be done with it.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// One that no longer exists is no longer chosen.
void draw_ticket_detail(App& app, Ui& ui);

} // namespace tendora
