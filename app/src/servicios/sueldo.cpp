/*
 * Edits one person's pay profile in a form that shows the wage by the week or by the day, while a
 * weekly amount in cents is what gets stored. Each picture first takes over what has changed in
 * the database, then draws the fields and what the wage amounts to, and finally handles the
 * buttons. `editor.stored` is the profile last read; typed values are compared with it to tell
 * what was edited.
 */
#include "servicios/sueldo.h"

#include "comun/texto.h"
#include "estado/seguir.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// A wage of zero or less is shown as a blank field.
std::string show_wage(Cents weekly, bool per_day)
{
    return weekly > 0 ? format_cents_plain(per_day ? get_daily_wage(weekly) : weekly) : "";
}

/// None when what was typed is no amount; a blank field is no wage.
std::optional<Cents> read_weekly_wage(const SalaryEditor& editor, DecimalComma comma = DecimalComma::Ignored)
{
    // An untouched field gives back the stored cents. A stored 2000.00 a week shows as 285.71 a
    // day, and seven times that would be 1999.97.
    if (editor.amount == show_wage(editor.stored.weekly, editor.per_day))
        return editor.stored.weekly; // seven days at the rounded price would be another wage
    const std::optional<Cents> amount = parse_optional_money(editor.amount, comma);
    // By the day, 400.00 becomes 2800.00 a week. An unreadable amount stays none and is not
    // multiplied.
    return amount && editor.per_day ? *amount * 7 : amount;
}

std::int64_t read_hours(const SalaryEditor& editor)
{
    // Text that is no number counts as the default hours. A number out of range passes through
    // here and is refused on saving.
    return parse_signed_int(trim(editor.hours)).value_or(PayProfile{}.hours);
}

void follow_stored_profile(SalaryEditor& editor, const PayProfileRow& now)
{
    // A reference into the editor, so `editor.stored` may be replaced only after all fields have
    // been compared. Changes from elsewhere reach the fields that nobody has edited here; the
    // amount is compared as text, in the unit now shown.
    const PayProfileRow& before = editor.stored;
    follow_row(editor.amount, show_wage(before.weekly, editor.per_day), show_wage(now.weekly, editor.per_day));
    follow_number(editor.hours, before.hours, now.hours);
    follow_row(editor.frequency, before.frequency, now.frequency);
    follow_row(editor.pay_weekday, before.pay_weekday, now.pay_weekday);
    follow_row(editor.imss, before.imss, now.imss);
    follow_row(editor.start, parse_stored_day(before.start_day), parse_stored_day(now.start_day));
    editor.stored = now;
}

void save_salary(SalaryEditor& editor, App& app)
{
    // The same text goes to the form and to the status line, and the editor stays open.
    const auto fail = [&](std::string error) { set_status_error(app, editor.error = std::move(error)); };
    // While typing, the decimal comma is ignored; for saving it is refused, so that a doubtful
    // amount is not stored.
    const std::optional<Cents> weekly = read_weekly_wage(editor, DecimalComma::Refused);
    if (!weekly)
        return fail(editor.per_day ? "Escribe el sueldo por día." : "Escribe el sueldo por semana.");
    // The whole row is written, not just the edited fields. That is why the editor follows the
    // stored profile: old values would undo a change made from a phone.
    const PayProfileRow row{
        .user_id = editor.stored.user_id,
        .weekly = *weekly,
        .hours = read_hours(editor),
        .frequency = editor.frequency,
        .pay_weekday = editor.pay_weekday,
        .imss = editor.imss,
        .start_day = editor.start ? to_stored_day(*editor.start) : "",
    };
    if (const auto saved = save_pay_profile(app.db, get_acting_user(app), row); !saved)
        return fail(display_app_error(saved.error()));
    set_status(app, fmt::format("Sueldo de {} guardado.", editor.name));
    editor.open = false;
}

void draw_unit_choice(Ui& ui, SalaryEditor& editor)
{
    constexpr std::string_view units[] = {"Por semana", "Por día"};
    // `per_day` serves as the index: false is the first label, true the second.
    const std::optional<int> unit = tab_selector(ui, editor.per_day, units, 130);
    if (!unit || (*unit == 1) == editor.per_day)
        return;
    // Read before the unit changes, because `per_day` decides how the typed amount is understood.
    // A blank or unreadable field keeps its text.
    const Cents weekly = read_weekly_wage(editor).value_or(0);
    editor.per_day = !editor.per_day;
    if (weekly > 0)
        editor.amount = show_wage(weekly, editor.per_day);
}

void draw_frequency_choice(Ui& ui, std::string& frequency)
{
    using enum PayFrequency;
    // The labels must stand in the order of the enumeration's values, since the chosen index is
    // cast straight to `PayFrequency`.
    const std::string_view labels[] = {pay_frequency_label(Daily), pay_frequency_label(Weekly),
                                       pay_frequency_label(Fortnightly)};
    if (const auto choice = tab_selector(ui, std::to_underlying(parse_pay_frequency(frequency)), labels, 130))
        frequency = pay_frequency_text(static_cast<PayFrequency>(*choice));
}

void draw_weekday_choices(Ui& ui, int& pay_weekday)
{
    std::vector<std::string> names;
    for (int day = 0; day < 7; ++day)
        names.emplace_back(weekday_name(day));
    // The index in the list is the stored weekday, counted from Monday as 0. Without a new choice
    // the old one stays.
    pay_weekday = combo_box(ui, pay_weekday, names, 180).value_or(pay_weekday);
}

void draw_salary_form(Ui& ui, SalaryEditor& editor)
{
    form_row(ui, "Sueldo:", [&](Ui& cell) { draw_unit_choice(cell, editor); });
    form_row(ui, editor.per_day ? "Sueldo por día:" : "Sueldo por semana:", [&](Ui& cell) {
        money_field(cell, editor.amount, {.width = 180, .focus = true, .select_all = true, .name = "Sueldo"});
    });
    form_row(ui, "Horas normales a la semana:", [&](Ui& cell) {
        integer_field(cell, editor.hours, 2, {.width = 80, .select_all = true, .name = "Horas"});
    });
    form_row(ui, "Se le paga:", [&](Ui& cell) { draw_frequency_choice(cell, editor.frequency); });
    // Read after the choice was drawn, so the matching row appears in the same picture.
    // `pay_weekday` keeps its value while its row is hidden.
    const PayFrequency frequency = parse_pay_frequency(editor.frequency);
    if (frequency == PayFrequency::Weekly)
        form_row(ui, "Día de pago:", [&](Ui& cell) { draw_weekday_choices(cell, editor.pay_weekday); });
    if (frequency == PayFrequency::Fortnightly)
        form_row(ui, "Días de pago:", [&](Ui& cell) { muted_label(cell, "El 15 y el último día de cada mes."); });
    form_row(ui, "Inscrita en el IMSS:", [&](Ui& cell) { check_box(cell, "Sí", editor.imss); });
    form_row(ui, "Trabaja aquí desde:", [&](Ui& cell) {
        date_picker_button(cell, "cfg_sueldo_inicio", editor.start, 200, true);
    });
}

void draw_what_it_amounts_to(Ui& ui, const SalaryEditor& editor)
{
    // A blank, zero or unreadable amount has no equivalent to show, and no warnings either.
    const Cents weekly = read_weekly_wage(editor).value_or(0);
    if (weekly < 1)
        return;
    const std::int64_t hours = read_hours(editor);
    const std::string other_unit = editor.per_day ? format_money(weekly) + " por semana (si se le pagan los 7 días)"
                                                  : format_money(get_daily_wage(weekly)) + " por día";
    ui.space(4);
    label_wrapped(ui,
                  fmt::format("Equivale a {} y {} por hora normal.", other_unit,
                              format_money(get_hourly_wage(weekly, hours))),
                  {.color = color::muted});
    // Both limits depend on the year. The warnings only inform: `save_salary` does not look at
    // them.
    const int year = local_today().year;
    if (check_below_minimum_wage({.weekly = weekly}, year))
        label(ui, "⚠ Queda por debajo del salario mínimo.", {.color = color::red});
    if (hours > get_max_weekly_hours(year))
        label(ui, "⚠ Supera la jornada máxima de este año.", {.color = color::caution});
}

} // namespace

SalaryEditor make_salary_editor(std::string name, const PayProfileRow& profile)
{
    // Whoever is paid daily gets the form by the day; the others start by the week.
    const bool per_day = parse_pay_frequency(profile.frequency) == PayFrequency::Daily;
    return {
        .stored = profile,
        .name = std::move(name),
        .amount = show_wage(profile.weekly, per_day),
        .per_day = per_day,
        .hours = std::to_string(profile.hours),
        .frequency = profile.frequency,
        .pay_weekday = profile.pay_weekday,
        .imss = profile.imss,
        .start = parse_stored_day(profile.start_day),
    };
}

void draw_salary_editor(SalaryEditor& editor, App& app, Ui& ui)
{
    // When the profile can't be read, the form goes on with what it has.
    if (const PayProfileRow* now = try_look_up(app, get_pay_profile, editor.stored.user_id))
        follow_stored_profile(editor, *now);
    draw_salary_form(ui, editor);
    draw_what_it_amounts_to(ui, editor);
    error_text(ui, editor.error);
    ui.space(8);
    const Answer answer = form_buttons(ui, "Guardar sueldo", 200, "Cancelar", 140);
    // A failed save leaves the window open with its error; a successful one closes it, as
    // cancelling does.
    if (answer == Answer::Yes)
        save_salary(editor, app);
    if (answer == Answer::No)
        editor.open = false;
}

} // namespace tendora
