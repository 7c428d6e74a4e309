/// "Apartar": the ticket's pieces are set aside for a customer, against a deposit.
#pragma once

#include "estado/app.h"

namespace tendora {

void open_layaway_dialog(App& app); ///< when the ticket is ready

} // namespace tendora
