/*
 * Draws one card that gathers three independent reminders: days whose attendance is missing, wages
 * to pay and the December bonus. A single date, taken once, drives the lookups, the wording and
 * the colors, so they cannot disagree around midnight. If no reminder applies, the card is left
 * out before its header total is even looked up. The rows change nothing themselves; their buttons
 * open dialogs.
 */
#include "pagos/pendientes.h"

#include "comun/texto.h"
#include "db/pagos/asistencia.h"
#include "pagos/pago.h"
#include "servicios/asistencia.h"
#include "servicios/lectura.h"
#include "widgets/kit.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// The end of the pay period picks the wording. With today the 10th, a period that ended on the 8th
// is missing since then, one ending on the 10th is due today, and one ending on the 12th is
// announced with its day first.
std::string describe_pending_pay(const PendingPay& due, Date today)
{
    if (due.period_end < today)
        return fmt::format("⚠ Falta pagarle a {} desde el {}", due.name, describe_day(due.period_end));
    if (due.period_end == today)
        return "Hoy toca pagarle a " + due.name;
    return fmt::format("{}: toca pagarle a {}", capitalize_first(describe_day(due.period_end)), due.name);
}

void draw_pending_pays_header(Ui& ui, std::span<const PendingPaySummary> debts)
{
    Cents overdue = 0;
    for (const PendingPaySummary& debt : debts)
        overdue = add_money(overdue, debt.total);
    // With a sum of zero the heading stays and its value is empty.
    value_line(ui, "Pendientes", overdue > 0 ? "Sueldos atrasados: " + format_money(overdue) : "",
               {.semi = true, .color = color::red}, {.pt = 20, .semi = true});
}

void draw_unrecorded_day_row(App& app, Ui& row, Date day)
{
    label(row, fmt::format("Falta anotar quién trabajó el {}.", describe_day(day)), {.color = color::caution});
    // An empty label fills the middle column, so the button lands in the third one, under the same
    // columns as the wage rows.
    label(row, "");
    if (action_button(row, "Anotar", look::secondary, 120).clicked)
        open_attendance_dialog(app, day);
}

void draw_pending_pay_row(App& app, Ui& row, const PendingPay& due, Date today)
{
    // Strictly earlier, as in the wording: a wage due today is still dark.
    const Color ink = due.period_end < today ? color::red : color::dark;
    name_cell(row, describe_pending_pay(due, today), {.color = ink});
    label(row, format_money(due.pay.total()), {.semi = true, .color = ink});
    if (action_button(row, "Pagar", look::primary, 120).clicked)
        open_pay_dialog(app, due.name, due.pay);
}

} // namespace

void draw_pending_pays_card(App& app, Ui& ui)
{
    static constexpr TableColumn columns[]{
        {"", TableColumn::stretch}, {"", TableColumn::amount}, {"", TableColumn::amount}};
    constexpr float two_rows_and_a_half = 130;
    const Date today = local_today();
    const std::vector<PendingPay>& pending = look_up(app, list_pending_pays, today);
    const std::vector<Date>& unrecorded = look_up(app, list_unrecorded_shift_days, today);
    // Shown from the 1st through the 20th of December, the last day included.
    const bool bonus_is_due = today.month == 12 && today.day <= 20;
    if (unrecorded.empty() && pending.empty() && !bonus_is_due)
        return;

    wide_card(ui, [&](Ui& card) {
        draw_pending_pays_header(card, look_up(app, summarize_pending_pays, today));
        if (!unrecorded.empty())
            data_table(card,
                       {.columns = columns,
                        .rows = unrecorded.size(),
                        .max_height = two_rows_and_a_half, // a week of them would hide whom to pay
                        .roomy = true},
                       [&](Ui& row, std::size_t i) { draw_unrecorded_day_row(app, row, unrecorded[i]); });
        // The line divides the two tables, so it needs both of them.
        if (!unrecorded.empty() && !pending.empty())
            separator(card);
        if (!pending.empty())
            data_table(card, {.columns = columns, .rows = pending.size(), .roomy = true},
                       [&](Ui& row, std::size_t i) { draw_pending_pay_row(app, row, pending[i], today); });
        if (bonus_is_due)
            label_wrapped(card,
                          "🎁 El aguinaldo se paga a más tardar el 20 de diciembre. En Empleadas está el botón "
                          "\"Aguinaldo\".",
                          {.color = color::caution});
    });
}

} // namespace tendora
