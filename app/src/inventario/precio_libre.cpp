#include "inventario/precio_libre.h"

#include "servicios/sesion.h"
#include "widgets/kit.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {

void add_to_catalogue(App& app, const Category& category)
{
    if (const auto promoted = promote_auto_category(app.db, get_acting_user(app), category.id); !promoted)
        set_status_error(app, display_app_error(promoted.error()));
    else
        set_status(app,
                   fmt::format("\"{}\" ya está en el inventario. Revisa su nombre y existencia.", category.name));
}

void draw_free_price_card(App& app, Ui& ui, std::span<const AutoCategoryStat> sold)
{
    static constexpr TableColumn columns[]{{"Prenda", TableColumn::stretch},
                                           {"Piezas vendidas", TableColumn::amount},
                                           {"Vendido", TableColumn::amount},
                                           {"", TableColumn::amount}};
    const Category* wanted = nullptr;
    const auto draw_row = [&](Ui& row, std::size_t i) {
        const Category& category = sold[i].category;
        label(row, category.name + " " + format_money_short(category.price));
        label(row, std::to_string(sold[i].pieces_sold));
        label(row, format_money(sold[i].amount_sold), {.semi = true});
        if (small_button(row, "Pasar a inventario").clicked)
            wanted = &category;
    };
    table_card(ui, "Vendido sin estar en inventario", {.columns = columns, .rows = sold.size(), .max_height = 160},
               draw_row);
    if (wanted)
        add_to_catalogue(app, *wanted);
}

} // namespace tendora
