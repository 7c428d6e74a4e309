#include "inventario/catalogo.h"

#include "servicios/aspecto.h"
#include "servicios/categoria.h"
#include "servicios/teclas_catalogo.h"
#include "widgets/kit.h"

#include <array>

namespace tendora {

namespace {

constexpr float row_margin = 6; // by which a row's colour reaches beyond its texts

enum Column { Key, Letter, Name, Price, Stock, MinStock, State };
constexpr std::array<std::string_view, 7> headings{"Tecla",      "Letra",  "Categoría", "Precio",
                                                   "Existencia", "Mínimo", "Estado"};

SortKey sort_key(const CatalogueRow& row, int column)
{
    const Category& category = *row.category;
    switch (column) {
    case Letter:
        return sort_text_key(category.letter);
    case Name:
        return sort_text_key(category.name);
    case Price:
        return category.price;
    case Stock:
        return category.stock;
    case MinStock:
        return category.min_stock;
    case State:
        return category.active ? 0 : 1;
    default:
        return row.key_place;
    }
}

/// As the cashier types it: 150a.
std::string typed_price(const Category& category)
{
    return category.letter.empty() ? "" : format_money_short(category.price).substr(1) + category.letter;
}

void draw_row(App& app, Ui& table, const CatalogueRow& row, bool striped, bool shows_state)
{
    const Category& category = *row.category;
    const bool selected = app.inventory.editor && app.inventory.editor->id == category.id;
    Rect rect = table.row_rect();
    rect.max.x += row_margin; // as on the left
    const Response whole = table.sense(rect, table.child(static_cast<std::uint64_t>(category.id)));
    if (selected || whole.hovered || whole.focused)
        table.fill(whole.rect, color::light_blue, 6);
    else if (striped)
        table.fill(whole.rect, color::stripe, 6);

    const bool low = is_stock_low(category);
    label(table, row.key, {.color = color::muted});
    label(table, typed_price(category), {.color = color::muted});
    label(table, category.name, {.semi = selected, .color = color::primary});
    label(table, format_money(category.price), {.whole = true, .right = true});
    label(table, std::to_string(category.stock),
          {.semi = low, .color = low ? caution : color::dark, .whole = true, .right = true});
    label(table, std::to_string(category.min_stock), {.whole = true, .right = true});
    if (shows_state)
        label(table, category.active ? "Activa" : "Desactivada",
              {.color = category.active ? color::dark : color::muted});
    table.report(DrawnKind::option, category.name, whole, true, selected);
    table.end_row();
    if (whole.clicked)
        open_category_editor(app, category);
}

} // namespace

bool is_stock_low(const Category& category)
{
    return category.min_stock >= 1 && category.stock <= category.min_stock;
}

std::vector<CatalogueRow> list_catalogue_rows(std::span<const Category> categories, bool show_inactive)
{
    std::vector<CatalogueRow> rows;
    std::size_t place = 0;
    for (const Category& category : categories) {
        if (category.active) {
            rows.push_back({format_catalogue_key(place), static_cast<std::int64_t>(place) + 1, &category});
            ++place;
        } else if (show_inactive) {
            rows.push_back({.category = &category});
        }
    }
    return rows;
}

void sort_catalogue_rows(std::vector<CatalogueRow>& rows, const SortState& state)
{
    sort_rows(rows, state, sort_key);
}

void draw_catalogue_card(App& app, Ui& ui, std::span<const Category> categories)
{
    constexpr float seven_rows = 240;
    constexpr float entries_below = 204; // the card of goods received, with two of them
    const float room = ui.avail().y;
    const float max_height = std::max(std::min(.55f * room, room - entries_below), seven_rows);
    InventoryState& state = app.inventory;
    std::vector<CatalogueRow> rows = list_catalogue_rows(categories, state.show_inactive);
    sort_catalogue_rows(rows, state.table_sort);
    show_card(ui, [&](Ui& card) {
        // In a narrow window the state makes way, as long as it would be the same in every row.
        constexpr float narrow = 560;
        const bool is_narrow = card.avail().x < narrow;
        const bool shows_state = !is_narrow || state.show_inactive;
        const TableStyle style{.between = {is_narrow ? 10.f : 14.f, 8}, .row_height = 24};
        const auto titles = std::span(headings).first(shows_state ? headings.size() : std::size_t{State});
        const auto draw_table = [&](Ui& table) {
            sortable_table(table, state.table_sort, titles, {Price, Stock, MinStock});
            for (std::size_t i = 0; i < rows.size(); ++i)
                draw_row(app, table, rows[i], i % 2 == 1, shows_state);
        };
        card.fill_width();
        card.scroll(max_height, [&](Ui& view) {
            view.column({.pad = {row_margin, 0}},
                        [&](Ui& inset) { inset.table(static_cast<int>(titles.size()), style, draw_table); });
        });
    });
}

} // namespace tendora
