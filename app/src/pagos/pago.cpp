/*
 * Prepares, draws and settles the one payment dialog, and lists the payments made. Three openers
 * fill a PayDialog in app.payments with a kind, a period and a proposed amount; draw_dialog then
 * runs in each pass until it returns false. Amounts remain editable text until read_payment turns
 * them into a payment, both for the total on screen and for the one that is stored. Confirming
 * stores the payment first and prints its receipt afterwards, from the stored entry.
 */
#include "pagos/pago.h"

#include "comun/codigos.h"
#include "comun/origen_dinero.h"
#include "estado/pagos.h"
#include "printer/nomina.h"
#include "servicios/impresion.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"
#include "widgets/origen_dinero.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// This text also serves as the mark that the warning is already there: warn_if_paid_already looks
// for the identical line. Both places must therefore build it here.
std::string warn_of_second(std::string_view kind)
{
    return fmt::format("⚠ Ya hay un pago de {} registrado para este periodo.", kind);
}

// Replaces whatever dialog was open. The caller must still set the period through the returned
// reference, because the check for an earlier payment and the payment itself use it.
PayDialog& open_dialog(App& app, Id user_id, const std::string& name, std::string kind, Cents amount)
{
    return app.payments.pay_dialog.emplace(PayDialog{
        .user_id = user_id, .name = name, .kind = std::move(kind), .base_text = format_cents_plain(amount)});
}

// Reports no errors: an amount that cannot be read counts as 0, which lets the total be shown
// while somebody is still typing. Texts must therefore be checked before a payment read here is
// stored.
PayrollPayment read_payment(const PayDialog& dialog)
{
    const auto amount = [](std::string_view text) { return parse_money(text, DecimalComma::Ignored).value_or(0); };
    return {
        .user_id = dialog.user_id,
        .kind = dialog.kind,
        .period_from = dialog.period_from,
        .period_to = dialog.period_to,
        .base = amount(dialog.base_text),
        .extra_minutes = dialog.extra_minutes,
        .extra_pay = amount(dialog.extra_text),
        .other = amount(dialog.other_text),
        .deductions = amount(dialog.deductions_text),
        .source = dialog.source,
        .note = dialog.note,
    };
}

// Works from the stored entry and not from the dialog, so a copy asked for later in the list
// matches the first print as long as the same user is logged in.
TicketDoc make_receipt(const App& app, const PayrollEntry& entry)
{
    return build_payroll_receipt(app.settings, get_logged_in_user(app).name, entry);
}

/// Returns whether the dialog stays open.
bool register_payment(App& app, PayDialog& dialog)
{
    // Has to come before read_payment, which would not complain: a deduction typed as "12,50" must
    // stop the payment and not be misread. The assignment also clears the error of an earlier try.
    dialog.error =
        refuse_decimal_comma({dialog.base_text, dialog.extra_text, dialog.other_text, dialog.deductions_text});
    if (!dialog.error.empty())
        return true;
    const PayrollPayment payment = read_payment(dialog);
    const Result<Id> id = pay_employee(app.db, get_acting_user(app), payment);
    if (!id) {
        // Shown both in the status and inside the dialog, which keeps its amounts. After a refusal
        // for want of an open shift, for instance, the user can open one and confirm again.
        set_status_error(app, dialog.error = display_app_error(id.error()));
        return true;
    }
    // The money is already booked here. If the entry cannot be read back, the receipt is left out
    // but the dialog still closes, since leaving it open would invite a second payment.
    if (const auto entry = get_payroll_entry(app.db, *id))
        print_document(app, make_receipt(app, *entry));
    set_status(app, fmt::format("Pago de {} a {} registrado.", format_money(payment.total()), dialog.name));
    return false;
}

/// Also when the dialog has stood open for long: a phone or the attendance sheet may have paid meanwhile.
void warn_if_paid_already(App& app, PayDialog& dialog)
{
    // The vacation premium is not looked up: its dialog covers just the day on which it is opened.
    const bool once_a_period = dialog.kind == PayrollKind::wage || dialog.kind == PayrollKind::christmas_bonus;
    const std::string warning = warn_of_second(dialog.kind);
    // This runs in every pass, so the search for the line keeps it from being added again and,
    // standing first, also spares the lookup. The warning does not block: the payment can still be
    // confirmed.
    if (once_a_period && std::ranges::count(dialog.lines, warning) == 0 &&
        look_up(app, is_any_day_paid, dialog.user_id, dialog.kind, dialog.period_from, dialog.period_to))
        dialog.lines.push_back(warning);
}

void draw_pay_form(Ui& ui, PayDialog& dialog)
{
    const auto amount_row = [&](std::string_view caption, std::string& text) {
        // Cuts off the closing colon, so "Descuentos:" names its field "Descuentos". Each caption
        // must therefore end in a single-byte character.
        const std::string_view name = caption.substr(0, caption.size() - 1);
        form_row(ui, caption, [&](Ui& cell) { money_field(cell, text, {.select_all = true, .name = name}); });
    };
    const bool is_wage = dialog.kind == PayrollKind::wage;
    amount_row(is_wage ? "Sueldo:" : "Monto:", dialog.base_text);
    // Other kinds have no overtime row, and their overtime text stays as the dialog was created.
    if (is_wage)
        amount_row("Horas extra:", dialog.extra_text);
    amount_row("Bono u otro:", dialog.other_text);
    amount_row("Descuentos:", dialog.deductions_text);
    form_row(ui, "Sale de:", [&](Ui& cell) { money_source_selector(cell, dialog.source); });
    form_row(ui, "Nota:", [&](Ui& cell) {
        text_field(cell, dialog.note, {.width = 300, .max_length = 120, .name = "Nota"});
    });
}

void draw_notices(Ui& ui, const PayDialog& dialog)
{
    ui.column({.gap = Vec{0, 2}}, [&](Ui& top) {
        label_wrapped(top, fmt::format("Pago de {} a {}", dialog.kind, dialog.name), {.pt = 20, .semi = true});
        muted_label(top, fmt::format("Del {} al {}", day_text_to_display(dialog.period_from),
                                     day_text_to_display(dialog.period_to)));
        // The leading sign alone decides the colour, so a line meant as a warning has to begin
        // with it.
        for (const std::string& line : dialog.lines)
            label_wrapped(top, line, {.pt = 15, .color = line.starts_with("⚠") ? color::red : color::muted});
    });
}

Answer draw_pay_dialog(Ui& ui, PayDialog& dialog)
{
    draw_notices(ui, dialog);
    draw_pay_form(ui, dialog);
    separator(ui);
    // Read again after the fields were drawn, so it includes what was typed in this very pass:
    // 2,300.00 plus 208.33 of overtime less 8.33 gives $2,500.00.
    label(ui, "Total a pagar: " + format_money(read_payment(dialog).total()),
          {.pt = 26, .semi = true, .color = color::primary});
    if (dialog.source == drawer_source)
        muted_label(ui, "Se registra como retiro de la caja del turno abierto.");
    error_text(ui, dialog.error);
    return form_buttons(ui, "Registrar y dar recibo", 260, "Regresar", 140);
}

} // namespace

void open_pay_dialog(App& app, const std::string& name, const PeriodPay& pay)
{
    PayDialog& dialog = open_dialog(app, pay.user_id, name, PayrollKind::wage, pay.base);
    dialog.period_from = pay.period_from;
    dialog.period_to = pay.period_to;
    // The minutes have no field in the form: changing the overtime money leaves them as computed
    // for the period.
    dialog.extra_minutes = pay.extra_minutes;
    dialog.extra_text = format_cents_plain(pay.extra_pay);
    if (pay.over_cap)
        dialog.lines.push_back(
            "⚠ Una semana pasó del tope de horas extra: lo de más se paga al triple, como dice la ley.");
    if (pay.below_minimum)
        dialog.lines.push_back("⚠ Su sueldo queda abajo del salario mínimo.");
    // Added at once from what the caller knows; draw_dialog then finds the line and does not
    // repeat it.
    if (pay.already_paid)
        dialog.lines.push_back(warn_of_second(PayrollKind::wage));
    if (pay.extra_minutes > 0)
        dialog.lines.push_back(
            fmt::format("Horas extra del periodo: {}.", format_minutes_as_hours(pay.extra_minutes)));
}

void open_christmas_bonus_dialog(App& app, const User& person, const PayProfile& profile)
{
    const int year = local_today().year;
    PayDialog& dialog = open_dialog(app, person.id, person.name, PayrollKind::christmas_bonus,
                                    compute_christmas_bonus(profile, year));
    // The period is the whole calendar year whatever the day of payment, so a second bonus in the
    // same year falls on the first one's period and is warned of.
    dialog.period_from = to_stored_day({year, 1, 1});
    dialog.period_to = to_stored_day({year, 12, 31});
    dialog.lines = {describe_christmas_bonus(profile, year)};
}

void open_vacation_premium_dialog(App& app, const User& person, const PayProfile& profile)
{
    const Date today = local_today();
    PayDialog& dialog = open_dialog(app, person.id, person.name, PayrollKind::vacation_premium,
                                    compute_vacation_premium(profile, today));
    // A period of one day, today.
    dialog.period_from = dialog.period_to = to_stored_day(today);
    dialog.lines = {describe_vacation_premium(profile, today)};
}

// Returns whether the dialog stays open. The check for an earlier payment comes first, so its
// warning is drawn in the same pass.
bool draw_dialog(PayDialog& dialog, App& app, Ui& ui)
{
    warn_if_paid_already(app, dialog);
    const Vec screen = ui.context.screen();
    FrameStyle frame = window_frame; // nothing is dimmed, so it must stand out from the white cards by itself
    frame.line = color::field_border;
    frame.shadow = rgb(0, 0, 0, 90);
    const FloatingStyle style{.width = 520 + 2 * window_frame.pad.x,
                              .at = {screen.x / 2, screen.y / 2},
                              .pivot = {.5f, .5f},
                              .movable = false,
                              .frame = frame};
    Answer answer = Answer::None;
    floating(ui, "pago", style, [&](Ui& body) { answer = draw_pay_dialog(body, dialog); });
    // Acted on after the window is finished. Confirming closes it only if the payment was stored,
    // no answer keeps it open, and going back closes it.
    return answer == Answer::Yes ? register_payment(app, dialog) : answer == Answer::None;
}

void draw_payroll_list(App& app, Ui& ui, std::string_view since)
{
    // The captions are blank, but the order still counts: the cells below fill date, person with
    // kind, total and button.
    static constexpr TableColumn columns[]{
        {"", TableColumn::whole}, {"", TableColumn::stretch}, {"", TableColumn::amount}, {"", TableColumn::amount}};
    const std::vector<PayrollEntry>* entries = try_look_up(app, list_payroll, since, today_text());
    // A failed read shows no card, so it cannot be mistaken for a list without payments.
    if (!entries)
        return;
    const DataTable table{.columns = columns,
                          .rows = entries->size(),
                          .empty = "Ninguno en las últimas semanas.",
                          .max_height = all_rows,
                          .roomy = true,
                          .uneven = true};
    table_card(ui, "Pagos hechos", table, [&](Ui& row, std::size_t i) {
        const PayrollEntry& entry = (*entries)[i];
        label(row, day_text_to_display(entry.paid_at));
        // Where the line breaks, the kind takes the last surname along.
        name_cell(row, fmt::format("{}\u00a0·\u00a0{}", entry.user_name, entry.kind));
        hover_text(row, label(row, format_money(entry.total), {.semi = true}).rect,
                   get_money_source_label(entry.source));
        if (action_button(row, "Recibo", look::secondary, 90).clicked)
            print_on_request(app, make_receipt(app, entry));
    });
}

} // namespace tendora
