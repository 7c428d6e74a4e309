/*
 * Draws the layaways screen: a list with one row for each customer beside the detail of the chosen
 * layaway. Search, tab and sort order live in `app.layaways` and decide which groups are read and
 * how they are arranged. A click on a row stores the customer and that group's first layaway
 * there, from which the detail panel takes its choice.
 */
#include "apartados/pantalla.h"

#include "apartados/detalle.h"
#include "comun/codigos.h"
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/base/conteos.h"
#include "estado/apartados.h"
#include "servicios/lectura.h"
#include "widgets/kit.h"
#include "widgets/lista.h"

#include <fmt/format.h>

#include <utility>

namespace tendora {

namespace {

SortKey sort_key(const LayawayGroup& group, int column)
{
    // The numbers are positions in the `columns` of `draw_layaways_list`, so a column moved there
    // must move here too. The status, last of the seven, falls to the default.
    switch (column) {
    case 0:
        return sort_text_key(group.customer_name);
    case 1:
        return group.count;
    case 2:
        return sort_text_key(classify_customer_zone(group.customer_name));
    case 3:
        return group.total;
    case 4:
        return group.remaining;
    case 5:
        return sort_text_key(group.earliest_due);
    default:
        return sort_text_key(summarize_layaways_status(group));
    }
}

Result<std::vector<LayawayGroup>> list_groups(Db& db, std::string_view search, LayawayFilter filter, SortState sort)
{
    Result<std::vector<LayawayGroup>> groups = remembered(db, group_layaways_by_customer, search, filter);
    // Sorts this function's own result. The order is not among the arguments given to
    // `remembered`, so it has to be applied after each call.
    if (groups)
        sort_rows(*groups, sort, sort_key);
    return groups;
}

Color status_color(const LayawayGroup& group)
{
    // One overdue layaway turns the row red whatever the first one's status is; otherwise the
    // first status alone decides the colour.
    if (group.has_overdue)
        return color::red;
    if (group.first_status == LayawayStatus::delivered)
        return color::green;
    return group.first_status == LayawayStatus::cancelled ? color::muted : color::dark;
}

void draw_group_row(LayawaysState& state, Ui& row, const LayawayGroup& group, bool narrow)
{
    if (selectable_row(row, group.customer_name, state.layaway_customer == group.customer_id).clicked) {
        // Set together with the layaway, because `customers_layaways` takes the customer from the
        // layaway only while none is set.
        state.layaway_customer = group.customer_id;
        state.select(group.first_id);
    }
    name_cell(row, group.customer_name);
    label(row, std::to_string(group.count), {.semi = true});
    // Leaves out the same two cells that are marked spare in the table's columns; otherwise the
    // later ones would land under the wrong titles.
    if (!narrow) {
        label(row, classify_customer_zone(group.customer_name));
        label(row, format_money(group.total));
    }
    label(row, format_money(group.remaining), {.semi = true});
    label(row, day_text_to_display(group.earliest_due));
    label(row, summarize_layaways_status(group), {.semi = true, .color = status_color(group)});
}

void draw_layaways_list(App& app, Ui& ui)
{
    // A tab's position is cast straight to `LayawayFilter`, so these must keep the order of its
    // values: "Vencidos" stands for the value 1.
    static constexpr std::string_view tabs[]{"Activos", "Vencidos", "Entregados", "Cancelados", "Todos"};
    static constexpr TableColumn columns[]{{"Cliente"},
                                           {"Apart.", TableColumn::amount},
                                           {.title = "Lugar", .kind = TableColumn::whole, .spare = true},
                                           {.title = "Total", .kind = TableColumn::amount, .spare = true},
                                           {"Resta", TableColumn::amount},
                                           {"Vence", TableColumn::whole},
                                           {"Estado", TableColumn::whole}};
    LayawaysState& state = app.layaways;
    list_header(ui, "Apartados", remembered(app.db, describe_layaway_counts));
    search_row(ui, state.layaway_search);
    if (const std::optional<int> tab = tab_selector(ui, static_cast<int>(state.layaway_filter), tabs, 100))
        state.layaway_filter = static_cast<LayawayFilter>(*tab);

    // Read after the tabs are drawn, so that a tab just clicked already counts in this draw.
    const auto& groups = look_up(app, list_groups, state.layaway_search, state.layaway_filter, state.layaway_sort);
    // Tells one question from another: filter 1 with the search "ana" gives "1 ana". Sorting is
    // left out, as it changes only the order of the rows.
    const std::string asked = fmt::format("{} {}", std::to_underlying(state.layaway_filter), state.layaway_search);
    const DataTable table{.columns = columns,
                          .rows = groups.size(),
                          .empty = "No hay apartados con este filtro.",
                          .sort = &state.layaway_sort,
                          .narrow = is_narrow_list(ui),
                          .of = asked};
    table_card(ui, table, [&](Ui& row, std::size_t i) { draw_group_row(state, row, groups[i], table.narrow); });
}

} // namespace

void draw_layaways_screen(App& app, Ui& ui)
{
    // Before the list is drawn, so that a layaway opened by its number alone already has its
    // customer's row marked.
    const Layaway* shown = settle_chosen_layaway(app);
    list_and_detail(
        ui, {.width = 430, .of = shown ? shown->id : 0}, [&](Ui& list) { draw_layaways_list(app, list); },
        [&](Ui& side) { draw_layaway_detail_panel(app, side); });
}

} // namespace tendora
