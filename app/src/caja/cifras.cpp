/*
 * Turns amounts into what the cash screen shows: money hidden behind dots, and the verdict on a
 * count in words and colour. The toggle and the hidden amounts share one point in time in the app
 * state, up to which everything is readable.
 */
#include "caja/cifras.h"

#include "comun/texto.h"
#include "estado/caja.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <cstdlib>

namespace tendora {

namespace {

constexpr int seconds_shown = 30;

bool amounts_visible(const App& app, const Ui& ui)
{
    return app.cash.amounts_visible_until.value_or(0) > ui.context.now();
}

} // namespace

std::string format_hidden_money(const App& app, const Ui& ui, Cents amount)
{
    return amounts_visible(app, ui) ? format_money(amount) : "$ •••";
}

void draw_amounts_toggle(App& app, Ui& ui)
{
    std::optional<double>& until = app.cash.amounts_visible_until;
    const double now = ui.context.now();
    if (amounts_visible(app, ui)) {
        if (small_icon_button(ui, icon::show, "Esconder cantidades", color::dark).clicked)
            until.reset();
        else
            ui.context.repaint_after(*until - now);
    } else if (small_icon_button(ui, icon::hide, fmt::format("Mostrar cantidades ({} segundos)", seconds_shown),
                                 color::dark)
                   .clicked) {
        until = now + seconds_shown;
    }
}

std::string format_cut_difference(Cents difference)
{
    if (difference == 0)
        return "Cuadra exacto";
    const std::string amount = format_money(std::abs(difference));
    // With a tolerance of 1000 cents, -1000 reads "Cuadra exacto (faltan $10.00)" and -1001 reads
    // "Faltante: $10.01". cut_difference_color draws the line at the same place, so words and
    // colour agree.
    if (std::abs(difference) <= cut_tolerance)
        return fmt::format("Cuadra exacto ({} {})", difference < 0 ? "faltan" : "sobran", amount);
    return fmt::format("{}: {}", difference < 0 ? "Faltante" : "Sobrante", amount);
}

Color cut_difference_color(Cents difference)
{
    if (std::abs(difference) <= cut_tolerance)
        return color::green;
    return difference < 0 ? color::red : color::caution;
}

} // namespace tendora
