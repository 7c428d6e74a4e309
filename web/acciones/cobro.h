/// A sale that an administrator charges by card, away from the till.
#pragma once

#include "web/acciones/cambio.h"

namespace tendora::web {

/// It enters the open shift. An order that fails its own checks leaves no trace in the change log.
BackendResult<ChargeResult> charge_card_sale(const ActionContext& context, VentaTarjeta sale);

} // namespace tendora::web
