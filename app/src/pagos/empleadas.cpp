/*
 * Draws the employees' tab: one card for each person with a wage, then the recent overtime and pay
 * side by side. Everything is looked up again as the tab is drawn, and a card leaves out the lines
 * whose figures cannot be read. Buttons only open dialogs, forms or another screen; the amounts
 * themselves come from the lookups. The overtime form is drawn inside the card of the person it
 * belongs to.
 */
#include "pagos/empleadas.h"

#include "db/pagos/horas_extra.h"
#include "db/pagos/sueldos.h"
#include "estado/config.h"
#include "pagos/horas_extra.h"
#include "pagos/pago.h"
#include "plataforma/fuentes.h"
#include "servicios/asistencia.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {
namespace {

void draw_employees_empty_state(App& app, Ui& ui)
{
    label_wrapped(
        ui, "Todavía no hay sueldos configurados. Ve a Configuración → Sueldos para poner el de cada empleada.",
        {.color = color::muted});
    // The tab is set before the screen opens, so that the settings come up at the wages.
    if (action_button(ui, "Ir a Sueldos", look::primary, 200).clicked) {
        app.config.settings_tab = SettingsTab::Sueldos;
        open_screen(app, Screen::Configuracion);
    }
}

// The amount is the weekly one whatever the frequency. Only weekly and fortnightly pay add a
// bracket saying when; for the others `when` stays empty and the label stands alone.
std::string describe_wage(const PayProfile& profile)
{
    std::string when;
    if (profile.frequency == PayFrequency::Weekly)
        when = fmt::format(" ({})", weekday_name(profile.pay_weekday));
    if (profile.frequency == PayFrequency::Fortnightly)
        when = " (15 y fin de mes)";
    return fmt::format("{} a la semana · {}{} · {}", format_money(profile.weekly),
                       pay_frequency_label(profile.frequency), when, profile.imss ? "con IMSS" : "sin IMSS");
}

void draw_employee_header(Ui& ui, const User& person, const PayProfile& profile, int year)
{
    ui.row({.wrap = true, .gap = Vec{14, 2}}, [&](Ui& row) {
        section_heading(row, person.name);
        muted_label(row, describe_wage(profile));
    });
    // Both the check and the amount shown use the year handed in, since the minimum wage is looked
    // up by year.
    if (check_below_minimum_wage(profile, year))
        label_wrapped(ui,
                      fmt::format("⚠ Gana menos del salario mínimo ({} al día). Revisa su sueldo.",
                                  format_money(get_minimum_daily_wage(year))),
                      {.color = color::red});
}

// Three steps, with the cap itself still in the middle one. For a cap of 540 minutes, 377 is
// plain, 378 to 540 is a caution and 541 is red. Multiplying before dividing keeps the 70 % exact
// in whole numbers, and `cap / 60` shows that cap as 9.
void draw_overtime_line(Ui& ui, std::int64_t minutes, std::int64_t cap)
{
    const std::string line =
        fmt::format("Horas extra esta semana: {} de {} permitidas", format_minutes_as_hours(minutes), cap / 60);
    if (minutes > cap)
        label_wrapped(ui, line + " — ⚠ pasó del tope: la ley paga lo de más al triple", {.color = color::red});
    else if (minutes >= cap * 7 / 10)
        label_wrapped(ui, line + " — ya casi llega al tope", {.color = color::caution});
    else
        label_wrapped(ui, line);
}

// Counts days for daily pay and payments for any other: "1 día", "3 pagos". The day named is the
// earliest period end still unpaid.
void draw_debt_line(Ui& ui, const PendingPaySummary& debt, PayFrequency frequency)
{
    label_wrapped(ui,
                  fmt::format("Se le debe {} ({} {}{} sin pagar desde el {}).", format_money(debt.total),
                              debt.periods, frequency == PayFrequency::Daily ? "día" : "pago",
                              debt.periods == 1 ? "" : "s", describe_day(debt.earliest_end)),
                  {.semi = true, .color = color::red});
}

void draw_next_pay_line(Ui& ui, const PeriodPay& pay, Date end)
{
    label_wrapped(ui,
                  fmt::format("Próximo pago: {} · {} (sueldo {} + extra {})", describe_day(end),
                              format_money(pay.total()), format_money(pay.base), format_money(pay.extra_pay)),
                  {.color = color::muted});
}

// `pay` may be null, and then only the button to pay is missing; the other three do not depend on
// it.
void draw_employee_actions(App& app, Ui& ui, const User& person, const PayProfile& profile, const PeriodPay* pay)
{
    ui.row({.wrap = true}, [&](Ui& row) {
        if (pay && action_button(row, "Pagar", look::primary, 140).clicked)
            open_pay_dialog(app, person.name, *pay);
        if (action_button(row, "Anotar horas extra", look::secondary, 200).clicked)
            open_overtime_form(app, person.id);
        if (action_button(row, "Aguinaldo", look::secondary, 150).clicked)
            open_christmas_bonus_dialog(app, person, profile);
        if (action_button(row, "Vacaciones", look::secondary, 150).clicked)
            open_vacation_premium_dialog(app, person, profile);
    });
}

void draw_employee_card(App& app, Ui& ui, const User& person, const PayProfile& profile, Date today)
{
    draw_employee_header(ui, person, profile, today.year);
    if (const std::int64_t* minutes = try_look_up(app, sum_week_overtime_minutes, person.id, today))
        draw_overtime_line(ui, *minutes, get_double_pay_cap_minutes(today.year));
    // One list covers the whole staff, so each card has to find its own person in it. Whoever is
    // not in it owes no line to the card.
    const std::vector<PendingPaySummary>& debts = look_up(app, summarize_pending_pays, today);
    if (const auto debt = std::ranges::find(debts, person.id, &PendingPaySummary::user_id); debt != debts.end())
        draw_debt_line(ui, *debt, profile.frequency);
    const Date end = get_period_end(profile, today);
    // The same result feeds the line about the next pay and the button, so the amount read is the
    // amount the dialog opens with. Null drops both.
    const PeriodPay* pay = try_look_up(app, compute_period_pay, person.id, end);
    if (pay)
        draw_next_pay_line(ui, *pay, end);
    draw_employee_actions(app, ui, person, profile, pay);
    // Draws nothing unless the open form is this person's.
    draw_overtime_form(app, ui, person);
}

} // namespace

void draw_employees(App& app, Ui& ui)
{
    const std::vector<PaidPerson>* staff = try_look_up(app, list_paid_staff);
    // Null means the staff could not be read, which is not the same as an empty list: the hint to
    // set up wages would be wrong here.
    if (!staff)
        return;
    if (staff->empty())
        return wide_card(ui, [&](Ui& card) { draw_employees_empty_state(app, card); });

    // Taken once, so that all cards and the attendance dialog agree on the day even if midnight
    // passes while drawing.
    const Date today = local_today();
    if (action_button(ui, icon_text(ui, icon::calendar, "Quién trabajó hoy"), look::secondary, 230).clicked)
        open_attendance_dialog(app, today);
    // The key is the user's id and not the position, so a card keeps its key when somebody above
    // it joins or leaves.
    for (const PaidPerson& person : *staff)
        ui.column({.width = ui.avail().x, .key = static_cast<std::uint64_t>(person.user.id)}, [&](Ui& place) {
            wide_card(place, [&](Ui& card) {
                draw_employee_card(app, card, person.user, to_pay_profile(person.profile), today);
            });
        });

    constexpr float narrowest_list = 520;
    // Both lists start at the same day, 45 days back. The text is kept in a local because the
    // overtime list takes only a view of it.
    const std::string since = date_in_days(-45);
    side_by_side(
        ui, [&](Ui& left) { draw_overtime_list(app, left, since); },
        [&](Ui& right) { draw_payroll_list(app, right, since); }, narrowest_list);
}

} // namespace tendora
