/// "Precio libre": the one field of the screen, for prices, names, barcodes and customers' phones.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_price_entry_card(App& app, Ui& ui);

/// Pieces, or a customer's phone; or why it is neither.
Result<void> ring_up(App& app, std::string_view text);

} // namespace tendora
