/*
 * Draws the table of garments sold at a free price and lets each be moved into the catalogue with
 * a button. Every draw builds the rows anew from two look-ups, the automatic categories and their
 * sales sums, which are joined by id. The sums may still be missing, in which case the rows show
 * dots in their place. A click is noted while the table is drawn and carried out after it.
 */
#include "inventario/precio_libre.h"

#include "db/inventario/inventario.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/kit.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {

namespace {

// Owns nothing: both pointers lead into the lists that the look-ups remember, so rows are made for
// one draw and not kept.
struct FreePriceRow {
    const Category* category;
    const AutoCategoryStat* sold; ///< null until it has been added up
};

/// The sums are worked out beside the window and lag a moment behind. Which rows there are does not, so that the
/// catalogue below never moves for them.
std::vector<FreePriceRow> list_free_price_rows(App& app)
{
    const std::vector<Category>& categories = look_up_quietly(app, list_auto_categories);
    if (categories.empty())
        return {};
    // Null means that the sums are not ready, and the rows are shown without them. Sums that
    // failed hide the whole card.
    const auto* sums = remembered_in_background(app.db, list_auto_categories_sold);
    if (sums && !*sums)
        return {};

    std::vector<FreePriceRow> rows;
    for (const Category& category : categories)
        rows.push_back({&category, nullptr});
    if (!sums)
        return rows;
    const auto id_of = [](const FreePriceRow& row) { return row.category->id; };
    // The binary search needs the rows in ascending order of id, as the list of categories has to
    // deliver them, and so it must come before the sort by pieces. Sums without a matching row are
    // passed over.
    for (const AutoCategoryStat& sold : **sums)
        if (const auto row = std::ranges::lower_bound(rows, sold.category.id, {}, id_of);
            row != rows.end() && id_of(*row) == sold.category.id)
            row->sold = &sold;
    // Most pieces first; rows with equal counts keep their order by id.
    std::ranges::stable_sort(rows, std::greater{},
                             [](const FreePriceRow& row) { return row.sold ? row.sold->pieces_sold : 0; });
    return rows;
}

void add_to_catalogue(App& app, const Category& category)
{
    if (const auto promoted = promote_auto_category(app.db, get_acting_user(app), category.id); !promoted)
        set_status_error(app, display_app_error(promoted.error()));
    else
        set_status(app,
                   fmt::format("\"{}\" ya está en el inventario. Revisa su nombre y existencia.", category.name));
}

} // namespace

void draw_free_price_card(App& app, Ui& ui)
{
    static constexpr TableColumn columns[]{{"Prenda", TableColumn::stretch},
                                           {"Piezas vendidas", TableColumn::amount},
                                           {"Vendido", TableColumn::amount},
                                           {"", TableColumn::amount}};
    const std::vector<FreePriceRow> rows = list_free_price_rows(app);
    if (rows.empty())
        return;
    const Category* wanted = nullptr;
    const auto draw_row = [&](Ui& row, std::size_t i) {
        const auto& [category, sold] = rows[i];
        // The id identifies the row, not its position, which changes when the sums arrive.
        row.begin_row(static_cast<std::uint64_t>(category->id));
        name_cell(row, category->name + " " + format_money_short(category->price));
        label(row, sold ? std::to_string(sold->pieces_sold) : "…");
        label(row, sold ? format_money(sold->amount_sold) : "…", {.semi = true});
        if (small_button(row, "Pasar a inventario").clicked)
            wanted = category;
    };
    table_card(ui, "Vendido sin estar en inventario", {.columns = columns, .rows = rows.size(), .max_height = 160},
               draw_row);
    // Done after the table, so that the store does not change halfway through its rows.
    if (wanted)
        add_to_catalogue(app, *wanted);
}

} // namespace tendora
