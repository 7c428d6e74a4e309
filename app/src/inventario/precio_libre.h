/// Pieces that were sold at a free price, without a category in the catalogue.
#pragma once

#include "db/inventario/inventario.h"
#include "estado/app.h"
#include "gui/ui.h"

#include <span>

namespace tendora {

/// Makes a category of the catalogue out of a hidden one.
void add_to_catalogue(App& app, const Category& category);

void draw_free_price_card(App& app, Ui& ui, std::span<const AutoCategoryStat> sold);

} // namespace tendora
