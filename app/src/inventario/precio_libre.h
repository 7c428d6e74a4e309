/// Pieces that were sold at a free price, without a category in the catalogue.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// Nothing while there are none.
void draw_free_price_card(App& app, Ui& ui);

} // namespace tendora
