/*
 * Shows what a month left over: sales less costs on one card, notes and the tax regime on the
 * other. The month is not stored as a date but as a number of months back from today, which the
 * selector's buttons change. Each drawing turns that number into a month, fetches its summary and
 * hands the same summary to both cards. Changing the regime goes through the database, and the
 * outcome appears as a status message.
 */
#include "pagos/resumen.h"

#include "db/pagos/resumen.h"
#include "estado/pagos.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/kit.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// Counts months from year zero, so that going back crosses a new year without a special case. One
// month back from January 2025 is 2025 * 12 + 0 - 1 = 24299, which gives year 2024 and remainder
// 11, hence December. The day is always the 1st.
Date shown_month(const PaymentsState& state)
{
    const Date today = local_today();
    const int months = today.year * 12 + today.month - 1 - state.payments_months_back;
    return {months / 12, months % 12 + 1, 1};
}

void draw_month_selector(PaymentsState& state, Ui& ui)
{
    constexpr float widest_month = 200; // the buttons stay under the pointer from month to month
    const Date month = shown_month(state);
    ui.row([&](Ui& row) {
        row.repeats = true;
        if (action_button(row, "‹ Mes anterior", look::secondary, 170).clicked)
            ++state.payments_months_back;
        row.column({.align = Area::center, .width = widest_month}, [&](Ui& middle) {
            label(middle, fmt::format("{} {}", month_name(month.month), month.year), {.pt = 22, .semi = true});
        });
        // In the current month the button is not drawn at all, which keeps the count from going
        // below zero and the selector from reaching future months.
        if (state.payments_months_back > 0 && action_button(row, "Mes siguiente ›", look::secondary, 170).clicked)
            --state.payments_months_back;
    });
}

// Takes the amount as a positive number; the minus sign is only text put in front of it.
void draw_deduction(Ui& ui, std::string_view caption, Cents amount)
{
    value_line(ui, caption, "− " + format_money(amount), {.semi = true});
}

void draw_month_result_card(Ui& ui, const MonthSummary& month)
{
    section_heading(ui, "Lo que de verdad quedó");
    value_line(ui, "Vendido en el mes", format_money(month.sold), {.semi = true});
    draw_deduction(ui, fmt::format("Pacas ({})", month.packs_count), month.packs_total);
    draw_deduction(ui, "Sueldos pagados", month.wages);
    draw_deduction(ui, "IMSS (aprox. 25 % de los sueldos)", month.imss);
    draw_deduction(ui, "Impuesto sobre nómina (4 %)", month.payroll_tax);
    draw_deduction(ui, "IVA aprox. (tarjeta y transferencia)", month.iva);
    // Without an amount for this tax the line says so in words instead of showing a zero. The rate
    // is in tenths of a percent: 25 is written as 2.5 %.
    if (month.isr)
        draw_deduction(
            ui,
            fmt::format("ISR aprox. ({} {}.{} %)", month.regime_label, month.isr_rate / 10, month.isr_rate % 10),
            *month.isr);
    else
        value_line(ui, fmt::format("ISR ({})", month.regime_label), "lo calcula su contador",
                   {.color = color::muted});
    separator(ui);
    const Cents left = month_result(month);
    // Exactly zero still counts as green.
    stat_tile(ui, "Quedó (aprox.)", left, left < 0 ? color::red : color::green);
}

void draw_tax_regime_switch(App& app, Ui& ui, bool empresarial)
{
    const std::string_view regimes[]{tax_regime_label(false), tax_regime_label(true)};
    // The flag serves as the index of the chosen tab: false is 0, true is 1. The labels above must
    // keep that order.
    const std::optional<int> chosen = tab_selector(ui, empresarial, regimes);
    // Choosing the tab that is already active writes nothing.
    if (!chosen || (*chosen == 1) == empresarial)
        return;
    // With two tabs, a choice that differs from the present regime can only be its opposite.
    if (const auto changed = set_tax_regime(app.db, get_acting_user(app), !empresarial))
        set_status(app, fmt::format("Régimen: {}", regimes[*chosen]));
    else
        set_status_error(app, display_app_error(changed.error()));
}

void draw_month_notes_card(App& app, Ui& ui, const MonthSummary& month)
{
    constexpr TextStyle remark{.pt = 15, .color = color::muted};
    section_heading(ui, "Para tener en cuenta");
    label_wrapped(ui, "Cobrado con tarjeta y transferencia: " + format_money(month.card_transfer));
    label_wrapped(ui, "Apartar cada mes para aguinaldo y prima vacacional: " + format_money(month.provision),
                  {.semi = true});
    label_wrapped(ui, "Así en diciembre y en vacaciones ya está el dinero.", remark);
    ui.space(8);
    label(ui, "Régimen ante el SAT:");
    // The summary carries the regime as its label, so the flag is regained by comparing texts.
    draw_tax_regime_switch(app, ui, month.regime_label == tax_regime_label(true));
    label_wrapped(ui,
                  "Si no sabe cuál es, déjelo en RESICO y pregúntele a su contador. El IVA se calcula sobre el "
                  "precio con IVA incluido y no resta el IVA de lo que ella compra.",
                  remark);
    label_wrapped(ui,
                  "Negocios de 1 a 10 empleados pueden pedir en Chihuahua hasta 40 % de descuento en el impuesto "
                  "sobre nómina.",
                  remark);
}

} // namespace

void draw_month_summary(App& app, Ui& ui)
{
    // Read before the selector can change the count, so the heading and the figures of one drawing
    // belong to the same month. A click takes effect with the next drawing.
    const Date month = shown_month(app.payments);
    draw_month_selector(app.payments, ui);
    const Result<MonthSummary>& summary =
        remembered_and_renewed(app.db, get_month_summary, get_acting_user(app), month.year, month.month);
    if (!summary)
        return error_text(ui, display_app_error(summary.error()));
    side_by_side(
        ui, [&](Ui& left) { wide_card(left, [&](Ui& card) { draw_month_result_card(card, *summary); }); },
        [&](Ui& right) { wide_card(right, [&](Ui& card) { draw_month_notes_card(app, card, *summary); }); });
}

} // namespace tendora
