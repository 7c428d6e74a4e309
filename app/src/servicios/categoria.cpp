/*
 * Brings a category into the inventory's editor and selects it for goods received, then opens that
 * screen. Text that gets lost on the way is reported in the status.
 */
#include "servicios/categoria.h"

#include "comun/texto.h"
#include "estado/inventario.h"
#include "servicios/formularios.h"

#include <utility>

namespace tendora {

namespace {

/// Returns whether pieces were typed for another category: they are not this one's.
bool choose_for_goods(InventoryState& state, const Category& category)
{
    const std::optional<Id> former = std::exchange(state.entry_category, category.id);
    // Pieces typed before any category was chosen, or for this same one, still hold and are kept.
    if (!former || former == category.id || trim(state.entry_pieces).empty())
        return false;
    state.clear_goods();
    return true;
}

} // namespace

bool is_stock_low(const Category& category)
{
    // The minimum itself already counts as low: with a minimum of 3, a stock of 3 warns and 4 does
    // not.
    return category.min_stock >= 1 && category.stock <= category.min_stock;
}

void open_category_editor(App& app, const Category& category)
{
    const bool loses_text = open_form(app, app.inventory.editor,
                                      {.id = category.id,
                                       .name = category.name,
                                       .price = format_cents_plain(category.price),
                                       .stock = std::to_string(category.stock),
                                       .min_stock = std::to_string(category.min_stock),
                                       .barcode = category.barcode,
                                       .active = category.active,
                                       .stored = category});
    // Comes after open_form, because a loss reported there is extended here rather than
    // overwritten; a true loses_text relies on the status being set.
    if (choose_for_goods(app.inventory, category))
        set_status_error(app, loses_text ? app.status->text + " Tampoco se registraron las piezas."
                                         : "No se registraron las piezas que escribiste.");
    open_screen(app, Screen::Inventario);
}

} // namespace tendora
