/// The last card of a profile: the wallet with its correction, what was bought, and what moved the wallet.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_customer_wallet_card(App& app, Ui& ui, Id customer_id, bool is_admin);

} // namespace tendora
