/// The ticket in progress, as far as it concerns more than the screen "Cobrar": undoing, and exchanges.
#pragma once

#include "db/ventas/devolucion.h"
#include "estado/app.h"

#include <string>

namespace tendora {

/// Call it before changing the cart. There is one level: it replaces the last one.
void save_undo_snapshot(App& app, std::string label);
void apply_undo(App& app);

/// "Ir a Cobrar con el saldo": sets the ticket in progress aside, and goes there with the exchange's credit.
void begin_exchange(App& app, ExchangeReturn exchange);

} // namespace tendora
