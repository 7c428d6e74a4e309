/// "Precio libre": the one field of the screen, for prices, names, barcodes and customers' phones.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_price_entry_card(App& app, Ui& ui);

/// Pieces, or a customer's phone; or why it is neither.
Result<void> ring_up(App& app, std::string_view text);

/// What charges or discounts the ticket calls it first: what was typed is on it then, also without Enter. Returns
/// false when that asks something itself, or is refused for the first time.
bool take_in_entry(App& app);

/// How many pieces the next tile stands for: "3*" in the entry counts them, and is used up.
std::int64_t take_typed_count(App& app);

} // namespace tendora
