#include "servicios/categoria.h"

#include "comun/texto.h"
#include "estado/inventario.h"
#include "servicios/formularios.h"

namespace tendora {

bool is_stock_low(const Category& category)
{
    return category.min_stock >= 1 && category.stock <= category.min_stock;
}

void open_category_editor(App& app, const Category& category)
{
    InventoryState& state = app.inventory;
    open_form(app, state.editor,
              {.id = category.id,
               .name = category.name,
               .price = format_cents_plain(category.price),
               .stock = std::to_string(category.stock),
               .min_stock = std::to_string(category.min_stock),
               .barcode = category.barcode,
               .active = category.active,
               .stored = category});
    if (!state.entry_category || trim(state.entry_pieces).empty()) // else the pieces were typed for another
        state.entry_category = category.id;
    open_screen(app, Screen::Inventario);
}

} // namespace tendora
