/// "Venta a crédito": the whole ticket goes onto a customer's account.
#pragma once

#include "estado/app.h"

namespace tendora {

void open_credit_sale_dialog(App& app); ///< when the ticket is ready

} // namespace tendora
