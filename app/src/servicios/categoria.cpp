#include "servicios/categoria.h"

#include "estado/inventario.h"
#include "servicios/sesion.h"

namespace tendora {

bool is_stock_low(const Category& category)
{
    return category.min_stock >= 1 && category.stock <= category.min_stock;
}

void open_category_editor(App& app, const Category& category)
{
    app.inventory.editor = CategoryForm{.id = category.id,
                                        .name = category.name,
                                        .price = format_cents_plain(category.price),
                                        .stock = std::to_string(category.stock),
                                        .min_stock = std::to_string(category.min_stock),
                                        .barcode = category.barcode,
                                        .active = category.active,
                                        .stored = category};
    app.inventory.entry_category = category.id;
    open_screen(app, Screen::Inventario);
}

} // namespace tendora
