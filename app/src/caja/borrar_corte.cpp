/*
 * Deletes a closed shift once two questions in a row were answered with yes. draw_dialog draws the
 * question whose turn it is and returns whether the dialog stays open; last_warning remembers
 * which one that is. Only the second yes reaches delete_cut, which reports the outcome in the
 * status line.
 */
#include "caja/borrar_corte.h"

#include "db/ventas/cancelacion.h"
#include "estado/caja.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "widgets/dialogo.h"

#include <fmt/format.h>

namespace tendora {

namespace {

void delete_cut(App& app, Id shift_id)
{
    const Result<void> deleted = delete_shift(app.db, get_acting_user(app), shift_id);
    if (!deleted)
        return set_status_error(app, display_app_error(deleted.error()));
    // The cash screen can be showing this cut from either place, so both let go of it. Another
    // shift's number stays.
    for (std::optional<Id>* shown : {&app.cash.cut.past_cut_to_show, &app.cash.cut.closed_shift_to_show})
        if (*shown == shift_id)
            shown->reset();
    set_status(app, fmt::format("Corte del turno {} borrado.", shift_id));
}

Answer ask_first(Ui& ui, Id shift_id)
{
    draw_question(ui, "Borrar corte", fmt::format("¿Borrar el corte del turno {}?", shift_id));
    label_wrapped(ui, "También se borra todo lo de ese turno: sus tickets, los apartados que se hicieron o "
                      "entregaron en él, los retiros y los abonos. Las piezas que seguían vendidas o apartadas "
                      "regresan al inventario. Los sueldos y las pacas que se pagaron en él siguen pagados.");
    return answer_buttons(ui, "Sí, continuar", "Regresar (Esc)", true, look::danger);
}

Answer ask_again(Ui& ui, Id shift_id)
{
    draw_question(ui, "Borrar corte", "Última advertencia");
    label_wrapped(ui, fmt::format("El corte del turno {} y todos sus registros se borran. Quedarán en la papelera.",
                                  shift_id));
    return answer_buttons(ui, "Sí, borrar", "Regresar (Esc)", true, look::danger);
}

} // namespace

bool draw_dialog(DeleteCutDialog& dialog, App& app, Ui& ui)
{
    // Only a shift with the same number but another opening time closes the dialog here. If the
    // shift is gone altogether, the dialog goes on and delete_shift reports the error.
    const std::optional<Shift>& now = look_up(app, get_shift, dialog.cut.id);
    if (now && now->opened_at != dialog.cut.opened_at) // the number has been given to another
        return false;
    Answer answer = Answer::None;
    modal(ui, "Borrar corte", {.width = 556, .show_title = false}, [&](Ui& body) {
        answer = dialog.last_warning ? ask_again(body, dialog.cut.id) : ask_first(body, dialog.cut.id);
    });
    // No answer yet keeps the dialog open; any answer but yes closes it.
    if (answer != Answer::Yes)
        return answer == Answer::None;
    if (dialog.last_warning) {
        delete_cut(app, dialog.cut.id);
        return false;
    }
    // The first yes deletes nothing, it only brings up the last warning in the next picture.
    dialog.last_warning = true;
    return true;
}

} // namespace tendora
