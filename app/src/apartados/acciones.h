/// What the buttons under a layaway do. Each takes the layaway as it is shown; a refusal goes to the status line.
#pragma once

#include "db/apartados/apartados.h"
#include "estado/app.h"

namespace tendora {

/// By the method chosen on the screen. Prints the receipt and opens the post-sale dialog.
void take_layaway_payment(App& app, const Layaway& layaway, Cents amount);

/// Prints the receipt and says where the garments wait.
void hand_over_layaway(App& app, const Layaway& layaway);

void call_off_layaway(App& app, const Layaway& layaway, bool refund);
void remove_layaway(App& app, Id id);

} // namespace tendora
