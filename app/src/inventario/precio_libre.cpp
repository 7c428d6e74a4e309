#include "inventario/precio_libre.h"

#include "servicios/aspecto.h"
#include "servicios/sesion.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <array>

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
    constexpr float max_height = 160;
    static constexpr std::array<std::string_view, 4> headings{"Prenda", "Piezas vendidas", "Vendido", ""};
    const Category* wanted = nullptr;
    const auto draw_row = [&](Ui& table, const AutoCategoryStat& stat) {
        const Category& category = stat.category;
        label(table, category.name + " " + format_money_short(category.price));
        label(table, std::to_string(stat.pieces_sold), {.whole = true, .right = true});
        label(table, format_money(stat.amount_sold), {.semi = true, .whole = true, .right = true});
        if (action_button(table, "Pasar a inventario", look::secondary, 180, 36).clicked)
            wanted = &category;
        table.end_row();
    };
    show_card(ui, [&](Ui& card) {
        card.fill_width();
        label(card, "Vendido sin estar en inventario", {.semi = true});
        card.scroll(max_height, [&](Ui& view) {
            view.table(headings.size(), {.between = {18, 6}}, [&](Ui& table) {
                heading_row(table, headings, {1, 2});
                table.rows(sold.size(), [&](std::size_t i) { draw_row(table, sold[i]); });
            });
        });
    });
    if (wanted)
        add_to_catalogue(app, *wanted);
}

} // namespace tendora
