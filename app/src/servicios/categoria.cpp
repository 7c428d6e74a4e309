#include "servicios/categoria.h"

#include "comun/texto.h"
#include "estado/inventario.h"
#include "servicios/formularios.h"
#include "servicios/lectura.h"

#include <algorithm>
#include <utility>

namespace tendora {

namespace {

/// One that was switched off since is not shown there. While nobody can tell, it counts as shown.
bool is_shown_for_goods(App& app, Id category)
{
    const std::vector<Category>* const active = try_look_up(app, list_categories, false);
    return !active || std::ranges::find(*active, category, &Category::id) != active->end();
}

/// Pieces that were typed for another category are not this one's.
void choose_for_goods(App& app, const Category& category)
{
    InventoryState& state = app.inventory;
    const std::optional<Id> former = std::exchange(state.entry_category, category.id);
    if (!former || former == category.id || trim(state.entry_pieces).empty() || !is_shown_for_goods(app, *former))
        return;
    state.clear_goods();
    set_status_error(app, "No se registraron las piezas que escribiste.");
}

} // namespace

bool is_stock_low(const Category& category)
{
    return category.min_stock >= 1 && category.stock <= category.min_stock;
}

void open_category_editor(App& app, const Category& category)
{
    choose_for_goods(app, category);
    open_form(app, app.inventory.editor,
              {.id = category.id,
               .name = category.name,
               .price = format_cents_plain(category.price),
               .stock = std::to_string(category.stock),
               .min_stock = std::to_string(category.min_stock),
               .barcode = category.barcode,
               .active = category.active,
               .stored = category});
    open_screen(app, Screen::Inventario);
}

} // namespace tendora
