/// The catalogue on "Cobrar": a tile for each category, and for free prices that have become a habit.
#pragma once

#include "db/inventario/inventario.h"
#include "estado/app.h"
#include "gui/ui.h"

#include <span>

namespace tendora {

/// Nothing when there is no tile.
void draw_catalogue_grid(App& app, Ui& ui, std::span<const Category> categories);

/// Looks for new habits after every twenty pieces sold, off the window's thread.
void refresh_price_suggestions(App& app);

} // namespace tendora
