/*
 * Runs the window that deletes a ticket or a movement, or changes a movement, from a report. The
 * opening functions fill `app.reports.report_correction`; `draw_dialog` draws its current step and
 * hands a yes to `go_on`, which leads from the form through the warning to the confirmation. Only
 * the yes to the confirmation reaches `run_correction` and the database. The record is known by
 * its number together with its creation time, as a number can pass to another record.
 */
#include "reportes/correccion.h"

#include "db/caja/alcance.h"
#include "db/ventas/cancelacion.h"
#include "estado/seguir.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"

#include <fmt/format.h>

namespace tendora {

namespace {

std::string title_of(const ReportCorrection& correction)
{
    if (correction.kind == CorrectionKind::DeleteTicket)
        return fmt::format("Borrar el ticket {} y todos sus registros", correction.target_id);
    if (correction.kind == CorrectionKind::DeleteMovement)
        return fmt::format("Borrar el movimiento {}", correction.target_id);
    return fmt::format("Modificar el movimiento {}", correction.target_id);
}

// Text that is no amount counts as 0, which `go_on` refuses along with negative amounts.
Cents amount_of(const ReportCorrection& correction)
{
    return parse_money(correction.amount_text).value_or(0);
}

Result<std::optional<Movement>> find_movement(Db& db, Id id)
{
    // No match is an empty optional, not an error; errors are left for a query that fails.
    std::vector<Movement> found = TRY(list_movements(db, "m.id=?1", {{id}}));
    return found.empty() ? std::nullopt : std::optional(std::move(found.front()));
}

/// A record that is gone is refused by the store.
Result<void> check_is_the_chosen_one(Db& db, const ReportCorrection& correction)
{
    // Starts out as the expected time, so a missing record passes here and is left to the store.
    // If number 12 was deleted and given to a new record, the times differ and the correction is
    // refused.
    std::string made_at = correction.made_at;
    if (correction.kind == CorrectionKind::DeleteTicket) {
        if (const auto ticket = TRY(get_sale_detail(db, correction.target_id)))
            made_at = ticket->sale.created_at;
    } else if (const auto movement = TRY(find_movement(db, correction.target_id))) {
        made_at = movement->created_at;
    }
    if (made_at != correction.made_at)
        return invalid("El que elegiste ya se borró, y su número es de otro.");
    return {};
}

void follow_stored_movement(App& app, ReportCorrection& correction)
{
    // Runs whenever an edit is drawn, at any step. If the movement is gone or its number belongs
    // to another, the fields stay as they are, and the refusal comes when the correction is run.
    const std::optional<Movement>& now = look_up(app, find_movement, correction.target_id);
    if (!now || now->created_at != correction.made_at)
        return;
    // Each field is passed with the value last seen and the current one. `stored` is replaced
    // after all three calls, because they still need the old values.
    follow_amount(correction.amount_text, correction.stored.amount, now->amount);
    follow_row(correction.method, correction.stored.method, now->method);
    follow_row(correction.note, correction.stored.note, now->note);
    correction.stored = *now;
}

/// Returns what is said of it afterwards.
Result<std::string> run_correction(App& app, const ReportCorrection& correction)
{
    // Done right before the change and not just on opening, as the record may have been replaced
    // while the window was open.
    TRY(check_is_the_chosen_one(app.db, correction));
    const User user = get_acting_user(app);
    std::string kept;
    if (correction.kind == CorrectionKind::DeleteTicket) {
        TRY(delete_ticket(app.db, user, correction.target_id));
    } else if (correction.kind == CorrectionKind::DeleteMovement) {
        // Asked before the deletion, while the movement can still be read. If there is such a
        // text, it takes the place of the general message at the end.
        kept = TRY(describe_kept_payment(app.db, correction.target_id));
        TRY(delete_movement(app.db, user, correction.target_id));
    } else {
        TRY(modify_movement(app.db, user, correction.target_id, amount_of(correction), correction.method,
                            correction.note));
    }
    return kept.empty() ? "Reporte modificado." : kept;
}

/// The main button of its step was pressed. Returns whether the window stays open.
bool go_on(App& app, ReportCorrection& correction)
{
    // Each press is judged afresh, so a message from the one before must not linger.
    correction.error.clear();
    if (correction.step == ReportCorrection::Form) {
        // The comma is checked first, so that its own message is shown and not the one about the
        // amount. With either error the step stays at the form.
        correction.error = refuse_decimal_comma({correction.amount_text});
        if (correction.error.empty() && amount_of(correction) <= 0)
            correction.error = "Escribe una cantidad mayor a $0.";
        if (correction.error.empty())
            correction.step = ReportCorrection::Warning;
    } else if (correction.step == ReportCorrection::Warning) {
        // Moves on without touching any record; the confirmation needs a press of its own.
        correction.step = ReportCorrection::Confirmation;
    } else if (const Result<std::string> done = run_correction(app, correction); !done) {
        // The step does not change, so the window stays at the confirmation with the error and the
        // user can try again or leave.
        correction.error = display_app_error(done.error());
    } else {
        // The window is about to close, so the result goes to the status, where it can still be
        // read.
        set_status(app, *done);
        return false;
    }
    return true;
}

void draw_unchanged(App& app, Ui& ui, const ReportCorrection& correction)
{
    // There is no such notice for tickets; for movements it depends on whether they are deleted or
    // changed.
    if (correction.kind == CorrectionKind::DeleteTicket)
        return;
    const bool is_deletion = correction.kind == CorrectionKind::DeleteMovement;
    const std::string& text = look_up(app, describe_unchanged, correction.target_id, correction.made_at,
                                      is_deletion ? Correction::Deletion : Correction::Change);
    if (!text.empty())
        label_wrapped(ui, text);
}

Answer draw_step(Ui& ui, ReportCorrection& correction)
{
    // The fields write straight into `correction`, so what was typed is still there at the later
    // steps. The answer is only returned; the step changes in `go_on`.
    if (correction.step == ReportCorrection::Form) {
        form_row(ui, "Cantidad:", [&](Ui& cell) {
            money_field(cell, correction.amount_text, {.width = 160, .select_all = true, .name = "Cantidad"});
        });
        form_row(ui, "Forma de pago:", [&](Ui& cell) { payment_method_selector(cell, correction.method); });
        form_row(ui, "Nota:", [&](Ui& cell) { text_field(cell, correction.note, {.width = 320, .name = "Nota"}); });
        return answer_buttons(ui, "Guardar cambio", "Regresar");
    }
    if (correction.step == ReportCorrection::Warning) {
        caution_text(ui, "Aviso: esta modificación puede cambiarlo todo: los totales del reporte, los cortes de "
                         "caja, los saldos de clientes y el inventario.");
        return answer_buttons(ui, "Entiendo, continuar", "Regresar", true, look::danger);
    }
    label_wrapped(ui, "¿Seguro que deseas hacer la modificación? No se puede deshacer; quedará en la bitácora.",
                  {.semi = true, .color = color::red});
    return answer_buttons(ui, "Sí, modificar", "No", true, look::danger);
}

} // namespace

void open_report_correction(App& app, CorrectionKind deletion, Id target_id, std::string made_at)
{
    // Assigns a whole new value, so no text, step or error of an earlier correction is left.
    // Fields not named here take their defaults.
    app.reports.report_correction = {.kind = deletion, .target_id = target_id, .made_at = std::move(made_at)};
}

void open_report_correction(App& app, const Movement& to_change)
{
    // `stored` and the editable fields begin with the same values; `follow_stored_movement` relies
    // on that base to bring in later changes. The creation time is kept apart to recognise the
    // movement.
    app.reports.report_correction = {.kind = CorrectionKind::EditMovement,
                                     .target_id = to_change.id,
                                     .made_at = to_change.created_at,
                                     .stored = to_change,
                                     .amount_text = format_cents_plain(to_change.amount),
                                     .method = to_change.method,
                                     .note = to_change.note,
                                     .step = ReportCorrection::Form};
}

bool draw_dialog(ReportCorrection& correction, App& app, Ui& ui)
{
    constexpr std::string_view name = "Modificar el reporte";
    // Comes before the drawing, so the fields already show the movement as it is now.
    if (correction.kind == CorrectionKind::EditMovement)
        follow_stored_movement(app, correction);
    // Half the screen with a pivot of one half puts the window's centre at the screen's centre.
    FloatingStyle style{.width = 576, .at = ui.context.screen() / 2, .pivot = {.5f, .5f}, .movable = false};
    style.frame.line = color::hover_border; // nothing is dimmed, and it lies on a white table
    Answer answer = Answer::None;
    floating(ui, name, style, [&](Ui& window) {
        label(window, name, {.pt = 15, .semi = true, .color = color::muted});
        section_heading(window, title_of(correction));
        draw_unchanged(app, window, correction);
        // Each step has buttons of its own: the keyboard's focus must not pass on to "Sí, modificar".
        window.column({.width = window.avail().x, .key = correction.step + 1u},
                      [&](Ui& step) { answer = draw_step(step, correction); });
        error_text(window, correction.error);
    });
    // No answer keeps the window open, a yes leaves it to `go_on`, and any other answer closes it
    // at whatever step. `go_on` runs after the drawing, so the step cannot change halfway through
    // a frame.
    return answer == Answer::None || (answer == Answer::Yes && go_on(app, correction));
}

} // namespace tendora
