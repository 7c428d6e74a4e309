/*
 * Registers goods that arrive and lists the latest entries. The form's fields live in
 * `app.inventory` and outlast a picture; the button starts the path from reading them, through the
 * database, to the status line. A failure on that way ends up in `entry_error` and leaves the
 * typed values in place. If the editor is open on the same category, its stock is raised as well,
 * so that both forms agree.
 */
#include "inventario/entradas.h"

#include "comun/fechas.h"
#include "comun/texto.h"
#include "inventario/formulario.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/kit.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {

namespace {

struct GoodsReceived {
    Id category_id = 0;
    std::int64_t pieces = 0;
    Cents unit_cost = 0;
};

// Stops at the first field that cannot be used, from the top down, so one message is shown at a
// time. Lot and note are not checked here.
Result<GoodsReceived> read_form(const InventoryState& form)
{
    if (!form.entry_category)
        return invalid("Elige la categoría.");
    const std::optional<std::int64_t> pieces = parse_signed_int(form.entry_pieces);
    if (!pieces)
        return invalid("Escribe cuántas piezas llegaron.");
    const std::optional<Cents> cost = parse_optional_money(form.entry_cost);
    if (!cost)
        return invalid("El costo no es válido.");
    return GoodsReceived{*form.entry_category, *pieces, *cost};
}

/// An open editor must not undo the entry when it saves its own idea of the stock.
void raise_edited_stock(InventoryState& state, const GoodsReceived& goods)
{
    if (!state.editor || state.editor->id != goods.category_id)
        return;
    // Field and stored count rise together, so a correction that is not saved yet survives: typed
    // 12, stored 10, 5 arrive, and 17 stands against 15. A field that cannot be read counts as 0.
    state.editor->stock = std::to_string(parse_signed_int(state.editor->stock).value_or(0) + goods.pieces);
    state.editor->stored.stock += goods.pieces;
    // Raised as well, or `follow_stock` would add the same pieces a second time when the new total
    // comes in.
    if (state.editor->pieces_moved)
        *state.editor->pieces_moved += goods.pieces;
}

void draw_category_picker(Ui& ui, std::optional<Id>& chosen, std::span<const Category> categories)
{
    std::vector<std::string> names;
    // Stays -1 when nothing is chosen or the choice is not in the list.
    int selected = -1;
    for (const Category& category : categories) {
        if (chosen == category.id)
            selected = static_cast<int>(names.size());
        names.push_back(category.name + " " + format_money_short(category.price));
    }
    // The names are in the order of the categories, so the index of one picks the other.
    if (const std::optional<int> choice = combo_box(ui, selected, names, 0, "Elige…"))
        chosen = categories[static_cast<std::size_t>(*choice)].id;
}

std::string lot_and_note(const StockEntry& entry)
{
    return entry.note.empty() ? entry.lot : entry.lot + " · " + entry.note;
}

/// Registers what the form holds, or says in it what is missing.
void register_goods_received(App& app)
{
    InventoryState& state = app.inventory;
    // A function of its own, so that TRY can leave it early and both kinds of failure meet in one
    // place below.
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
    // Only after success. `goods` holds its own copies of the numbers, so clearing the form first
    // loses nothing.
    state.clear_goods();
    raise_edited_stock(state, *goods);
    set_status(app, fmt::format("Entrada registrada: {} piezas.", goods->pieces));
}

} // namespace

void draw_goods_received_card(App& app, Ui& ui, std::span<const Category> active_categories)
{
    InventoryState& state = app.inventory;
    bool wanted = false;
    wide_card(ui, [&](Ui& card) {
        section_heading(card, "Entrada de mercancía");
        const FormRow row = inventory_form_row(card);
        form_row(card, "Categoría:", row,
                 [&](Ui& cell) { draw_category_picker(cell, state.entry_category, active_categories); });
        form_row(card, "Piezas:", row, [&](Ui& cell) {
            integer_field(cell, state.entry_pieces, 6, {.width = 0, .select_all = true, .name = "Piezas"});
        });
        form_row(card, "Costo por pieza:", row,
                 [&](Ui& cell) { money_field(cell, state.entry_cost, {.width = 0, .name = "Costo por pieza"}); });
        form_row(card, "Lote o paca:", row,
                 [&](Ui& cell) { text_field(cell, state.entry_lot, {.width = 0, .name = "Lote o paca"}); });
        form_row(card, "Nota:", row,
                 [&](Ui& cell) { text_field(cell, state.entry_note, {.width = 0, .name = "Nota"}); });
        error_text(card, state.entry_error);
        wanted = action_button(card, "Registrar entrada", look::primary).clicked;
    });
    // Done after the card is drawn, so the fields do not change under it; a new error shows from
    // the next picture on.
    if (wanted)
        register_goods_received(app);
}

void draw_stock_entries_card(Ui& ui, std::span<const StockEntry> entries)
{
    static constexpr TableColumn columns[]{
        {"Fecha", TableColumn::whole},      {"Categoría"},   {"Piezas", TableColumn::amount},
        {"Costo c/u", TableColumn::amount}, {"Lote / paca"}, {"Registró"}};
    // Where the page has to scroll anyway, one scroll bar is enough.
    constexpr float worth_a_bar = 240;
    // With 200 points left the limit is `all_rows`; with 240 or more it is 0.
    const float max_height = ui.avail().y < worth_a_bar ? all_rows : 0;
    // One cell for each of the six columns, in their order.
    const auto draw_row = [&](Ui& row, std::size_t i) {
        const StockEntry& entry = entries[i];
        label(row, timestamp_to_display(entry.created_at));
        name_cell(row, entry.category_name);
        label(row, std::to_string(entry.pieces), {.semi = true});
        label(row, format_money(entry.unit_cost));
        name_cell(row, lot_and_note(entry));
        name_cell(row, entry.user_name);
    };
    table_card(ui, "Entradas de mercancía recientes",
               {.columns = columns,
                .rows = entries.size(),
                .empty = "Sin entradas todavía.",
                .max_height = max_height,
                .uneven = true},
               draw_row);
}

} // namespace tendora
