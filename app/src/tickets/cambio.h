/// The card "Cancelación o cambio" under a cash ticket.
#pragma once

#include "db/ventas/ventas.h"
#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_cancel_exchange_card(App& app, Ui& ui, const SaleDetail& ticket);

} // namespace tendora
