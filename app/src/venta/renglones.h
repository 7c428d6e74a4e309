/// The lines of the ticket in progress.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// A card of that height, in which they scroll.
void draw_cart_lines(App& app, Ui& ui, float height);

} // namespace tendora
