#include "inventario/entradas.h"

#include "comun/fechas.h"
#include "comun/texto.h"
#include "inventario/formulario.h"
#include "servicios/aspecto.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <array>

namespace tendora {

namespace {

struct GoodsReceived {
    Id category_id = 0;
    std::int64_t pieces = 0;
    Cents unit_cost = 0;
};

Result<GoodsReceived> read_form(const InventoryState& form)
{
    if (!form.entry_category)
        return invalid("Elige la categoría.");
    const std::optional<std::int64_t> pieces = parse_signed_int(form.entry_pieces);
    if (!pieces)
        return invalid("Escribe cuántas piezas llegaron.");
    const std::optional<Cents> cost = trim(form.entry_cost).empty() ? 0 : parse_money(form.entry_cost);
    if (!cost)
        return invalid("El costo no es válido.");
    return GoodsReceived{*form.entry_category, *pieces, *cost};
}

/// An open editor must not undo the entry when it saves its own idea of the stock.
void raise_edited_stock(InventoryState& state, const GoodsReceived& goods)
{
    if (!state.editor || state.editor->id != goods.category_id)
        return;
    for (std::string* text : {&state.editor->stock, &state.editor->stock_at_opening})
        *text = std::to_string(parse_signed_int(*text).value_or(0) + goods.pieces);
}

void draw_category_picker(Ui& ui, std::optional<Id>& chosen, std::span<const Category> categories, float width)
{
    std::vector<std::string> names;
    int selected = -1;
    for (const Category& category : categories) {
        if (chosen == category.id)
            selected = static_cast<int>(names.size());
        names.push_back(category.name + " " + format_money_short(category.price));
    }
    if (const std::optional<int> choice = combo_box(ui, selected, names, width, "Elige…"))
        chosen = categories[static_cast<std::size_t>(*choice)].id;
}

std::string lot_and_note(const StockEntry& entry)
{
    return entry.note.empty() ? entry.lot : entry.lot + " · " + entry.note;
}

} // namespace

void register_goods_received(App& app)
{
    InventoryState& state = app.inventory;
    const auto register_form = [&]() -> Result<GoodsReceived> {
        const GoodsReceived goods = TRY(read_form(state));
        TRY(register_stock_entry(app.db, get_acting_user(app), goods.category_id, goods.pieces, goods.unit_cost,
                                 state.entry_lot, state.entry_note));
        return goods;
    };
    const Result<GoodsReceived> goods = register_form();
    if (!goods) {
        state.entry_error = display_app_error(goods.error());
        return;
    }
    // The category and the lot stay: a bale mostly holds more than one kind of clothes.
    for (std::string* text : {&state.entry_pieces, &state.entry_cost, &state.entry_note, &state.entry_error})
        text->clear();
    raise_edited_stock(state, *goods);
    set_status(app, fmt::format("Entrada registrada: {} piezas.", goods->pieces));
}

void draw_goods_received_card(App& app, Ui& ui, std::span<const Category> active_categories)
{
    InventoryState& state = app.inventory;
    bool wanted = false;
    show_card(ui, [&](Ui& card) {
        card.fill_width();
        section_heading(card, "Entrada de mercancía");
        const FormLayout layout = form_layout(card);
        const float width = layout.field_width;
        card.table(2, layout.table, [&](Ui& table) {
            const auto line = [&](std::string_view caption, Draw draw) {
                form_row(table, caption, layout.caption, draw);
            };
            line("Categoría:",
                 [&](Ui& cell) { draw_category_picker(cell, state.entry_category, active_categories, width); });
            line("Piezas:",
                 [&](Ui& cell) { integer_field(cell, state.entry_pieces, 6, {.width = width, .name = "Piezas"}); });
            line("Costo por pieza:", [&](Ui& cell) {
                money_field(cell, state.entry_cost, {.width = width, .name = "Costo por pieza"});
            });
            line("Lote o paca:",
                 [&](Ui& cell) { text_field(cell, state.entry_lot, {.width = width, .name = "Lote o paca"}); });
            line("Nota:", [&](Ui& cell) { text_field(cell, state.entry_note, {.width = width, .name = "Nota"}); });
        });
        error_text(card, state.entry_error);
        const Response button = action_button(card, "Registrar entrada", look::primary);
        wanted = button.clicked;
        if (wanted)
            card.context.reveal(button.id); // an error above it may push it out of sight
    });
    if (wanted)
        register_goods_received(app);
}

void draw_stock_entries_card(Ui& ui, std::span<const StockEntry> entries)
{
    static constexpr std::array<std::string_view, 6> headings{"Fecha",     "Categoría",   "Piezas",
                                                              "Costo c/u", "Lote / paca", "Registró"};
    constexpr float two_entries = 88;
    constexpr std::size_t pieces_column = 2;
    constexpr std::size_t cost_column = 3;
    show_card(ui, [&](Ui& card) {
        card.fill_width();
        label(card, "Entradas de mercancía recientes", {.semi = true});
        card.scroll(std::max(card.avail().y, two_entries), [&](Ui& view) {
            view.table(headings.size(), {.between = {16, 8}, .striped = true}, [&](Ui& table) {
                heading_row(table, headings, {pieces_column, cost_column});
                table.rows(entries.size(), [&](std::size_t i) {
                    const StockEntry& entry = entries[i];
                    label(table, timestamp_to_display(entry.created_at), {.whole = true});
                    label(table, entry.category_name);
                    label(table, std::to_string(entry.pieces), {.semi = true, .whole = true, .right = true});
                    label(table, format_money(entry.unit_cost), {.whole = true, .right = true});
                    label(table, lot_and_note(entry));
                    label(table, entry.user_name);
                    table.end_row();
                });
            });
            if (entries.empty())
                muted_label(view, "Sin entradas todavía.");
        });
    });
}

} // namespace tendora
