#include "reportes/correccion.h"

#include "db/ventas/cancelacion.h"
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

Cents amount_of(const ReportCorrection& correction)
{
    return parse_money(correction.amount_text).value_or(0);
}

Result<void> run_correction(App& app, const ReportCorrection& correction)
{
    const User user = get_acting_user(app);
    if (correction.kind == CorrectionKind::DeleteTicket)
        return delete_ticket(app.db, user, correction.target_id);
    if (correction.kind == CorrectionKind::DeleteMovement)
        return delete_movement(app.db, user, correction.target_id);
    return modify_movement(app.db, user, correction.target_id, amount_of(correction), correction.method,
                           correction.note);
}

/// The main button of its step was pressed. Returns whether the window stays open.
bool go_on(App& app, ReportCorrection& correction)
{
    correction.error.clear();
    if (correction.step == ReportCorrection::Form) {
        if (amount_of(correction) > 0)
            correction.step = ReportCorrection::Warning;
        else
            correction.error = "Escribe una cantidad mayor a $0.";
    } else if (correction.step == ReportCorrection::Warning) {
        correction.step = ReportCorrection::Confirmation;
    } else if (const Result<void> done = run_correction(app, correction); !done) {
        correction.error = display_app_error(done.error());
    } else {
        set_status(app, "Reporte modificado.");
        return false;
    }
    return true;
}

Answer draw_step(Ui& ui, ReportCorrection& correction)
{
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

void open_report_correction(App& app, CorrectionKind deletion, Id target_id)
{
    app.reports.report_correction = {.kind = deletion, .target_id = target_id};
}

void open_report_correction(App& app, const Movement& to_change)
{
    app.reports.report_correction = {.kind = CorrectionKind::EditMovement,
                                     .target_id = to_change.id,
                                     .amount_text = format_cents_plain(to_change.amount),
                                     .method = to_change.method,
                                     .note = to_change.note,
                                     .step = ReportCorrection::Form};
}

void draw_report_correction(App& app, Ui& ui)
{
    constexpr std::string_view name = "Modificar el reporte";
    std::optional<ReportCorrection>& correction = app.reports.report_correction;
    if (!correction)
        return;
    FloatingStyle style{.width = 576, .at = ui.context.screen() / 2, .pivot = {.5f, .5f}, .movable = false};
    style.frame.line = color::hover_border; // nothing is dimmed, and it lies on a white table
    Answer answer = Answer::None;
    floating(ui, name, style, [&](Ui& window) {
        label(window, name, {.pt = 15, .semi = true, .color = color::muted});
        section_heading(window, title_of(*correction));
        // Each step has buttons of its own: the keyboard's focus must not pass on to "Sí, modificar".
        window.column({.width = window.avail().x, .key = correction->step + 1u},
                      [&](Ui& step) { answer = draw_step(step, *correction); });
        error_text(window, correction->error);
    });
    if (answer == Answer::None)
        return;
    if (answer == Answer::No || !go_on(app, *correction))
        correction.reset();
    ui.context.draw_again();
}

} // namespace tendora
