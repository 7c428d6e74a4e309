/// "Precio libre": the one field of the screen, for prices, names, barcodes and customers' phones.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_price_entry_card(App& app, Ui& ui);

/// Does what the entry says and empties it. What it refuses stays there to be corrected.
void parse_price_entry(App& app);

} // namespace tendora
