/*
 * Lays out the inventory screen, with the lists in a scrolling left side and the forms beside
 * them. Both sides work from one list of categories, looked up at the start of the draw. An open
 * editor first follows the store, then is drawn, and then its action is applied.
 */
#include "inventario/pantalla.h"

#include "db/base/conteos.h"
#include "inventario/catalogo.h"
#include "inventario/editor.h"
#include "inventario/entradas.h"
#include "inventario/precio_libre.h"
#include "servicios/categoria.h"
#include "servicios/formularios.h"
#include "servicios/lectura.h"
#include "widgets/kit.h"
#include "widgets/lista.h"

#include <fmt/format.h>

namespace tendora {

namespace {

constexpr std::int64_t most_entries = 200;

void draw_low_stock_card(Ui& ui, std::span<const Category> categories)
{
    std::string list;
    // Inactive categories are left out; with nothing low the card is not drawn at all.
    for (const Category& category : categories)
        if (category.active && is_stock_low(category))
            list += fmt::format("{}{} (quedan {}, mínimo {})", list.empty() ? "" : " · ", category.name,
                                category.stock, category.min_stock);
    if (list.empty())
        return;
    // A long list scrolls within this height instead of pushing the table further down.
    constexpr float three_lines = 72;
    framed(ui, {.pad = {16, 12}}, [&](Ui& card) {
        card.fill_width();
        card.gap.y = 4;
        label(card, "Existencia baja", {.semi = true, .color = color::caution});
        card.scroll(three_lines, [&](Ui& view) { label_wrapped(view, list); });
    });
}

void draw_inventory_actions(App& app, Ui& ui)
{
    ui.row({.wrap = true, .gap = Vec{16, 8}}, [&](Ui& row) {
        if (action_button(row, "+ Nueva categoría", look::primary, 220).clicked)
            open_form(app, app.inventory.editor, {});
        check_box(row, "Ver desactivadas", app.inventory.show_inactive);
    });
}

void draw_totals(Ui& ui, std::span<const Category> categories)
{
    std::int64_t pieces = 0;
    Cents value = 0;
    for (const Category& category : categories) {
        // An inactive category counts neither in pieces nor in value, though the catalogue may
        // show it.
        if (!category.active)
            continue;
        pieces += category.stock;
        // A negative stock lowers both sums: -1 piece at 100.00 takes 100.00 off the value.
        value = add_money(value, multiply_money(category.price, category.stock));
    }
    label_wrapped(ui,
                  fmt::format("{} piezas en existencia · valor a precio de venta {}", pieces, format_money(value)),
                  {.color = color::muted});
}

void draw_forms(App& app, Ui& ui, std::span<const Category> categories)
{
    InventoryState& state = app.inventory;
    if (state.editor) {
        // Before drawing, so that the fields and the comparison in a save start from the latest
        // stored values.
        follow_stored_category(app, *state.editor, categories);
        // This may close the editor, so `state.editor` has to be tested again before any later
        // use.
        apply_category_editor(app, draw_category_editor(ui, *state.editor));
    }
    draw_goods_received_card(app, ui, look_up(app, list_categories, false));
}

void draw_lists(App& app, Ui& ui, std::span<const Category> categories)
{
    ui.gap.y = 10;
    list_header(ui, "Inventario por categoría", remembered(app.db, describe_stock_counts));
    draw_low_stock_card(ui, categories);
    draw_inventory_actions(app, ui);
    draw_free_price_card(app, ui);
    draw_totals(ui, categories);
    draw_catalogue_card(app, ui, categories);
    draw_stock_entries_card(ui, look_up(app, list_stock_entries, most_entries));
}

} // namespace

void draw_inventory_screen(App& app, Ui& ui)
{
    const auto& categories = look_up(app, list_categories, true);
    const auto draw_left = [&](Ui& side) {
        side.scroll(side.avail().y, [&](Ui& view) { draw_lists(app, view, categories); });
    };
    list_and_detail(ui, {.width = 470, .least_width = 296}, draw_left,
                    [&](Ui& side) { draw_forms(app, side, categories); });
}

} // namespace tendora
