/*
 * Draws the cash screen from database lookups and from the choices kept in app.cash.cut. Ordinary
 * users get one column; administrators get a second one beside it, with the sums of the day and
 * the closed shifts. The main column first refreshes app.shift and then picks one view: a past
 * cut, the open shift, or the notice that no shift is open. Clicks change the same state while the
 * screen is being drawn, which is why the choice of view is made once, at the start.
 */
#include "caja/pantalla.h"

#include "caja/cifras.h"
#include "caja/corte.h"
#include "caja/detalle.h"
#include "caja/movimientos.h"
#include "caja/panel_corte.h"
#include "comun/fechas.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {

namespace {

constexpr float between_cards = 12;

// -- for administrators: the day, and the cuts before

void draw_day_summary(App& app, Ui& ui, const CashSummary& sums)
{
    // Amounts pass through format_hidden_money, so they stay masked until the toggle in the shift
    // header reveals them. The counts of sales and cancellations are written plainly.
    const auto money = [&](Cents amount) { return format_hidden_money(app, ui, amount); };
    label_wrapped(ui, "Resumen del día (todos los turnos)", {.pt = 20, .semi = true});
    const TextStyle amount{.semi = true};
    value_line(ui, "Efectivo esperado:", money(expected_cash(sums)), amount);
    value_line(ui, "Tarjeta:", money(card_total(sums)), amount);
    value_line(ui, "Transferencia:", money(transfer_total(sums)), amount);
    value_line(ui,
               "Ventas de contado:", fmt::format("{} · {}", sums.cash_sales_count, money(sums.cash_sales_total)),
               amount);
    label_wrapped(ui,
                  fmt::format("Descuentos: {} · Cancelaciones: {}", money(sums.discounts), sums.cancelled_count),
                  {.pt = 15, .color = color::muted});
}

void draw_cash_admin_panel(App& app, Ui& ui)
{
    constexpr std::int64_t cuts_shown = 60;
    ui.gap.y = between_cards;
    // Without day totals only this card is left out; the past cuts below are drawn all the same.
    if (const CashSummary* sums = try_look_up(app, day_cash_totals, today_text()))
        wide_card(ui, [&](Ui& card) {
            card.gap.y = 6;
            draw_day_summary(app, card, *sums);
        });
    const auto& cuts = look_up_quietly(app, list_closed_shifts, cuts_shown);
    // Counted apart from the list, which holds 60 cuts at the most, so that the card knows the
    // full number too.
    const std::int64_t count = look_up_quietly(app, count_closed_shifts);
    wide_card(ui, [&](Ui& card) { draw_past_cuts(app, card, cuts, count); });
}

// -- the shift

void draw_shift_header(App& app, Ui& ui, const Shift& shift)
{
    ui.row([&](Ui& row) {
        row.right_side([&](Ui& end) { draw_amounts_toggle(app, end); });
        label(row,
              fmt::format("Turno {} · abierto por {} · {}", shift.id, shift.opener,
                          timestamp_to_display(shift.opened_at)),
              {.color = color::muted, .fit = to_the_edge});
    });
}

void draw_open_shift_panel(App& app, Ui& ui, const Shift& shift)
{
    // Null when there is no summary to show. The two cards that need it are then skipped, while
    // the header and the movements stay usable.
    const CashSummary* summary = try_look_up(app, get_shift_summary, shift.id);
    // Must come before informer is read below, so that the check sees the state as this call
    // leaves it for the shift being drawn.
    keep_to_shift(app.cash.cut, shift.id);
    draw_shift_header(app, ui, shift);
    if (summary)
        wide_card(ui, [&](Ui& card) { draw_cash_cut_panel(app, card, shift, *summary); });
    draw_cash_movements_card(app, ui, shift.id);
    // The breakdown and the table of movements appear only once they are asked for with "Ver
    // información".
    if (!app.cash.cut.informer)
        return;
    if (summary)
        wide_card(ui, [&](Ui& card) { draw_cash_breakdown(card, *summary); });
    draw_shift_movements_table(app, ui, shift.id);
}

void draw_no_shift_panel(App& app, Ui& ui)
{
    wide_card(ui, [&](Ui& card) {
        label(card, "No hay turno abierto.", {.pt = 20, .semi = true});
        label_wrapped(card, "Para el siguiente turno: cierra sesión y que la siguiente persona entre con su NIP y "
                            "registre su dinero inicial.");
        card.row({.wrap = true}, [&](Ui& row) {
            if (action_button(row, "Cerrar sesión (cambio de turno)", look::secondary, 320).clicked)
                begin_logout(app);
            if (action_button(row, "Abrir turno yo", look::primary, 200).clicked)
                open_next_shift(app);
        });
    });
}

void draw_cash_central_panel(App& app, Ui& ui, bool is_admin)
{
    page_title(ui, "Caja: retiros, corte y cambio de turno");
    app.shift = look_up_quietly(app, get_open_shift);
    // Copies: what is drawn may change them.
    const std::optional<Shift> shift = app.shift;
    // The chosen past cut stays in the state when the user changes, so it is dropped here for
    // anyone who is not an administrator. For an administrator it goes before the open shift.
    const std::optional<Id> past_cut = is_admin ? app.cash.cut.past_cut_to_show : std::nullopt;
    // Used only when there is neither a past cut to show nor an open shift: the cut just made then
    // stands above the notice.
    const std::optional<Id> closed_shift = app.cash.cut.closed_shift_to_show;
    const auto draw_view = [&](Ui& view) {
        view.gap.y = between_cards;
        if (past_cut) {
            draw_shift_detail(app, view, *past_cut);
            draw_shift_movements_table(app, view, *past_cut);
        } else if (shift) {
            draw_open_shift_panel(app, view, *shift);
        } else {
            if (closed_shift)
                draw_shift_detail(app, view, *closed_shift);
            draw_no_shift_panel(app, view);
        }
    };
    // Each view is scrolled for itself, so that what appears shows its beginning.
    const std::int64_t view_key = past_cut ? 2 * *past_cut : shift ? 1 : 2 * closed_shift.value_or(1) + 1;
    // The key tells the views apart: past cut 7 gives 14, the open shift gives 1, closed shift 7
    // gives 15, and no shift at all gives 3. A changed key starts the new view at its top instead
    // of keeping the old scroll position.
    ui.column({.key = static_cast<std::uint64_t>(view_key)},
              [&](Ui& view) { view.scroll(view.avail().y, draw_view); });
}

} // namespace

void draw_cash_screen(App& app, Ui& ui)
{
    constexpr float side_width = 416;
    constexpr float least_side = 260;
    constexpr float least_center = 520;
    if (!get_acting_user(app).is_admin())
        return draw_cash_central_panel(app, ui, false);
    // The side column gets what the center leaves over, within 260 to 416. With 1000 available,
    // 480 is left over and cut to 416, and the center gets 572. With 700, the side keeps its 260
    // and the center shrinks to 428, below its 520.
    const float side = std::clamp(ui.avail().x - least_center, least_side, side_width);
    ui.panel(Ui::Side::left, ui.avail().x - side - between_cards, {.pad = {}},
             [&](Ui& center) { draw_cash_central_panel(app, center, true); });
    ui.panel(Ui::Side::right, side, {.pad = {}}, [&](Ui& panel) { draw_cash_admin_panel(app, panel); });
}

} // namespace tendora
