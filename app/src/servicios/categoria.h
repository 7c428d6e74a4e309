/// For any screen that names a category: whether it runs low, and the way to its editor.
#pragma once

#include "db/inventario/inventario.h"
#include "estado/app.h"

namespace tendora {

bool is_stock_low(const Category& category); ///< a minimum of 0 never warns

/// Goes to the inventory, with the category in the editor and chosen for goods received. Who may not enter is asked
/// for an administrator's PIN first.
void open_category_editor(App& app, const Category& category);

} // namespace tendora
