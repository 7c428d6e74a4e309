/*
 * Builds and draws the table of categories. In each draw the rows are made anew from the
 * categories, sorted by the state kept in `app.inventory`, and handed to the table, which asks
 * `draw_row` for a row by its index. The rows hold pointers into the categories' span, so that
 * must stay alive until the table is drawn. A key comes from a category's place among the active
 * ones and is given before sorting, so sorting never changes it.
 */
#include "inventario/catalogo.h"

#include "servicios/categoria.h"
#include "widgets/kit.h"
#include "widgets/tabla.h"
#include "widgets/teclas_catalogo.h"

namespace tendora {

namespace {

// The values are indexes into `columns` and arrive as the sort column, so both lists and the cells
// in `draw_row` must keep one order.
enum Column { Key, Letter, Name, Price, Stock, MinStock, State };
constexpr TableColumn columns[]{{"Tecla", TableColumn::whole},
                                {"Letra", TableColumn::whole},
                                {"Categoría", TableColumn::stretch},
                                {"Precio", TableColumn::amount},
                                {"Existencia", TableColumn::amount},
                                {"Mínimo", TableColumn::amount},
                                {"Estado"}};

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
    // Key, and any other number. The -1 of inactive categories puts them before place 1.
    default:
        return row.key_place;
    }
}

/// As the cashier types it: 150a.
std::string typed_price(const Category& category)
{
    // Drops the first character of the formatted price and appends the letter. A category without
    // a letter gets an empty cell.
    return category.letter.empty() ? "" : format_money_short(category.price).substr(1) + category.letter;
}

void draw_row(App& app, Ui& line, const CatalogueRow& row)
{
    const Category& category = *row.category;
    const bool selected = app.inventory.editor && app.inventory.editor->id == category.id;
    const bool low = is_stock_low(category);
    if (selectable_row(line, category.name, selected).clicked)
        open_category_editor(app, category);
    const Rect key = label(line, row.key, {.color = color::muted}).rect;
    if (!row.key.empty()) // typed alone, the digit would be a price
        hover_text(line, key, "En Cobrar: Alt+" + row.key);
    label(line, typed_price(category), {.color = color::muted});
    name_cell(line, category.name, {.color = color::primary});
    label(line, format_money(category.price), {.semi = true});
    label(line, std::to_string(category.stock), {.semi = low, .color = low ? color::caution : color::dark});
    label(line, std::to_string(category.min_stock));
    label(line, category.active ? "Activa" : "Desactivada",
          {.color = category.active ? color::dark : color::muted});
}

} // namespace

std::vector<CatalogueRow> list_catalogue_rows(std::span<const Category> categories, bool show_inactive)
{
    std::vector<CatalogueRow> rows;
    std::size_t place = 0;
    for (const Category& category : categories) {
        if (category.active) {
            // Only active categories advance `place`: in active, inactive, active the last has
            // place 2, whether the middle one is shown or not.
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
    constexpr float ten_rows = 420; // two of them with a name in two lines
    // With 1000 points left the limit is 550; with 600 it is 420, since 330 would be less than ten
    // rows.
    const float max_height = std::max(.55f * ui.avail().y, ten_rows);
    InventoryState& state = app.inventory;
    std::vector<CatalogueRow> rows = list_catalogue_rows(categories, state.show_inactive);
    sort_catalogue_rows(rows, state.table_sort);
    const DataTable table{.columns = columns,
                          .rows = rows.size(),
                          .empty = "No hay categorías todavía.",
                          .sort = &state.table_sort,
                          .max_height = max_height,
                          .uneven = true};
    table_card(ui, table, [&](Ui& line, std::size_t i) { draw_row(app, line, rows[i]); });
}

} // namespace tendora
