/// The right side of "Clientes": the form, and under it all that the shop knows of a saved customer.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_customer_profile_panel(App& app, Ui& ui);

} // namespace tendora
