/*
 * Records, lists and deletes overtime. A single form in the app's state belongs to one person at a
 * time; it is opened by a button, drawn in that person's card and dropped on saving or cancelling.
 * While it is open, its price follows the legal quote for the chosen day and hours until somebody
 * types another. Saving stores the entry first and then reports the week's total against the cap.
 */
#include "pagos/horas_extra.h"

#include "comun/nomina.h"
#include "comun/texto.h"
#include "db/pagos/horas_extra.h"
#include "estado/pagos.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {
namespace {

constexpr int step = 30; // minutes
// 24 steps of 30 minutes: twelve hours at most in one entry.
constexpr int most_steps = 24;

/// Null when it cannot be read.
const Cents* look_up_quote(App& app, const OvertimeForm& form)
{
    return try_look_up(app, quote_overtime_pay, form.user_id, form.day.value_or(local_today()),
                       form.half_hours * step);
}

// Sets both texts alike. Their being equal is what marks the price as the automatic one, so code
// that fills in a quote has to go through here. Without a quote both are empty, which still counts
// as automatic.
void use_quote(OvertimeForm& form, const Cents* quote)
{
    form.pay_text = form.auto_pay_text = quote ? format_cents_plain(*quote) : "";
}

void save_overtime(App& app, const User& person)
{
    const OvertimeForm& form = *app.payments.overtime_form;
    if (!form.day)
        return set_status_error(app, "Elige el día en el calendario.");
    // Three outcomes: 0 for an untouched price, the amount for a typed one, and nothing for text
    // that is not money.
    const std::optional<Cents> agreed =
        form.pay_text == form.auto_pay_text ? 0 : parse_optional_money(form.pay_text);
    if (!agreed)
        return set_status_error(app, "El pago no es válido.");
    // A 0 stands for the law's price, also one that was typed.
    const Cents* pay = *agreed == 0 ? look_up_quote(app, form) : &*agreed;
    // Made before the entry is stored, while the quote is still the one the form showed.
    const std::string pay_text = pay ? format_money(*pay) : "el pago de ley";
    const std::int64_t minutes = form.half_hours * step;
    const auto added = add_overtime(app.db, get_acting_user(app), person.id, to_stored_day(*form.day), minutes,
                                    *agreed, form.note);
    // The form stays open with all its input, so the user can correct it and try again.
    if (!added)
        return set_status_error(app, display_app_error(added.error()));

    const std::string warning = warn_of_paid_day(app.db, person.id, *form.day);
    // Asked for after storing, so that the new entry is part of the sum.
    const std::int64_t week = look_up_quietly(app, sum_week_overtime_minutes, person.id, *form.day);
    // The cap is that of the year worked, not of today. Passing it only changes the message, as
    // the entry is already stored; a week exactly at the cap gets the ordinary one.
    if (const std::int64_t cap = get_double_pay_cap_minutes(form.day->year); week > cap)
        set_status_error(app,
                         fmt::format("Horas extra guardadas. {} suma {} esa semana y supera el límite de {} h.{}",
                                     person.name, format_minutes_as_hours(week), cap / 60, warning));
    else
        set_status(app, fmt::format("Horas extra de {} guardadas: {} por {}.{}", person.name,
                                    format_minutes_as_hours(minutes), pay_text, warning));
    // Last, because `form` refers to what this destroys.
    app.payments.overtime_form.reset();
}

void draw_overtime_hours_options(Ui& ui, OvertimeForm& form)
{
    std::vector<std::string> options;
    for (int steps = 1; steps <= most_steps; ++steps)
        options.push_back(format_minutes_as_hours(steps * step));
    // The list starts at one step, so index and steps differ by one: index 2 is 90 minutes and
    // sets `half_hours` to 3.
    if (const auto chosen = combo_box(ui, form.half_hours - 1, options, 200))
        form.half_hours = *chosen + 1;
}

void draw_overtime_pay_field(App& app, Ui& ui, OvertimeForm& form)
{
    const Cents* quote = look_up_quote(app, form);
    // An untouched price is renewed on each drawing and so follows a change of day or hours. A
    // typed one no longer equals the automatic text and is left alone.
    if (form.pay_text == form.auto_pay_text)
        use_quote(form, quote);
    const Response field = money_field(ui, form.pay_text, {.width = 160, .select_all = true, .name = "Pago"});
    // Not while it has the keyboard: whoever empties it is about to type another amount.
    if (!field.focused && trim(form.pay_text).empty())
        use_quote(form, quote);
    if (form.pay_text == form.auto_pay_text)
        label(ui, "Calculado por ley: doble; triple después de 9 h a la semana.",
              {.pt = 15, .color = color::muted});
    else if (quote && link(ui, fmt::format("Usar el de ley ({})", format_money(*quote))).clicked)
        use_quote(form, quote);
}

void remove_overtime(App& app, Id id)
{
    if (const auto deleted = delete_overtime(app.db, get_acting_user(app), id))
        set_status(app, "Horas extra borradas.");
    else
        set_status_error(app, display_app_error(deleted.error()));
}

} // namespace

void open_overtime_form(App& app, Id user_id)
{
    // Replaces whatever form was open, also one for somebody else with unsaved input.
    app.payments.overtime_form = OvertimeForm{.user_id = user_id, .day = local_today()};
}

void draw_overtime_form(App& app, Ui& ui, const User& person)
{
    if (!app.payments.overtime_form || app.payments.overtime_form->user_id != person.id)
        return;
    OvertimeForm& form = *app.payments.overtime_form;
    // The buttons only note the answer. Acting on it inside the rows could destroy the form they
    // are still referring to, so saving and cancelling wait until the layout is done.
    Answer answer = Answer::None;
    separator(ui);
    const Rect place = ui.column({.width = ui.avail().x}, [&](Ui& rows) {
        form_row(rows, "Día:", [&](Ui& cell) { date_picker_button(cell, "pg_extra_dia", form.day, 200); });
        form_row(rows, "Horas extra:", [&](Ui& cell) { draw_overtime_hours_options(cell, form); });
        form_row(rows, "Pago:", [&](Ui& cell) { draw_overtime_pay_field(app, cell, form); });
        form_row(rows, "Nota:", [&](Ui& cell) {
            text_field(cell, form.note, {.width = 320, .max_length = 80, .hint = "Opcional", .name = "Nota"});
        });
        answer = form_buttons(rows, "Guardar horas extra", 220, "Cancelar", 140);
    });
    ui.reveal_when_new(place, "horas extra");
    if (answer == Answer::Yes)
        save_overtime(app, person);
    if (answer == Answer::No)
        app.payments.overtime_form.reset();
}

void draw_overtime_list(App& app, Ui& ui, std::string_view since)
{
    static constexpr TableColumn columns[]{
        {"", TableColumn::whole}, {"", TableColumn::stretch}, {"", TableColumn::amount}, {"", TableColumn::amount}};
    // The far end date leaves the range open, so entries for days still to come are listed too.
    const std::vector<OvertimeEntry>* entries = try_look_up(app, list_overtime, since, "9999-12-31");
    if (!entries)
        return;
    const DataTable table{.columns = columns,
                          .rows = entries->size(),
                          .empty = "Ninguna en las últimas semanas.",
                          .max_height = all_rows,
                          .roomy = true,
                          .uneven = true};
    table_card(ui, "Horas extra anotadas", table, [&](Ui& row, std::size_t i) {
        const OvertimeEntry& entry = (*entries)[i];
        label(row, day_text_to_display(entry.day));
        name_cell(row, entry.user_name);
        // An entry with no amount shows its hours alone instead of a price of zero.
        const std::string pay = entry.pay < 1 ? "" : " · " + format_money(entry.pay);
        // The rectangle of this label is where the note appears on hovering, since the row has no
        // column for it.
        const Rect hours = label(row, format_minutes_as_hours(entry.minutes) + pay).rect;
        if (!entry.note.empty())
            hover_text(row, hours, entry.note);
        if (delete_in_row(row, app.payments.overtime_pending_delete, entry, RowButtons::whole))
            remove_overtime(app, entry.id);
    });
}

} // namespace tendora
