/// Goods received: the form that registers them, and the list of the latest.
#pragma once

#include "estado/app.h"
#include "estado/inventario.h"
#include "gui/ui.h"

#include <span>

namespace tendora {

void draw_goods_received_card(App& app, Ui& ui, std::span<const Category> active_categories);

void draw_stock_entries_card(Ui& ui, std::span<const StockEntry> entries); ///< fills what is left of the region

} // namespace tendora
