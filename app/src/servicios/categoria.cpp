#include "servicios/categoria.h"

#include "comun/texto.h"
#include "estado/inventario.h"
#include "servicios/formularios.h"
#include "servicios/lectura.h"

namespace tendora {

namespace {

/// Pieces that were typed for another category stay with it.
void choose_for_goods(App& app, const Category& category)
{
    std::optional<Id>& chosen = app.inventory.entry_category;
    if (chosen != category.id && !trim(app.inventory.entry_pieces).empty()) {
        const std::vector<Category>* active = try_look_up(app, list_categories, false);
        if (!active) // nobody knows for which
            return;
        for (const Category& other : *active)
            if (other.id == chosen)
                return set_status(app, fmt::format("Las piezas que escribiste siguen en {}.", other.name));
    }
    chosen = category.id;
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
