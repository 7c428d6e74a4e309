/*
 * Lets the logged-in user replace their own PIN. The dialog draws three fields, and a Yes with all
 * of them filled leads to change_pin, which checks the current PIN before it stores the new one.
 * An error is kept in the dialog and shown from the next frame on. While a change is required, the
 * No button logs out instead of going back.
 */
#include "servicios/cambio_nip.h"

#include "comun/nip.h"
#include "db/usuarios/usuarios.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"
#include "widgets/kit.h"

#include <fmt/format.h>

namespace tendora {
namespace {

/// Returns whether the dialog stays open. What was wrong is emptied, to be typed again.
bool change_pin(ChangePinDialog& dialog, App& app, const User& user)
{
    const Result<std::optional<User>> known = verify_pin(app.db, user.id, dialog.current_pin);
    // Two ways to fail: the check itself went wrong, or it worked and the PIN did not match. Only
    // the second may be called an incorrect PIN.
    if (!known || !*known) {
        dialog.error = known ? "El NIP actual no es correcto." : display_app_error(known.error());
        dialog.current_pin.clear();
        return true;
    }
    // Begins as the mismatch error and is replaced only if both entries agree; the rules for a
    // PIN's length are left to change_own_pin.
    Result<void> changed = invalid("Los NIP no coinciden.");
    if (dialog.new_pin == dialog.new_pin_again)
        changed = change_own_pin(app.db, user.id, dialog.new_pin);
    if (!changed) {
        dialog.error = display_app_error(changed.error());
        dialog.new_pin.clear();
        dialog.new_pin_again.clear();
        return true;
    }
    // Lifted only after the new PIN is stored, since every failure has returned above.
    app.must_change_pin = false;
    set_status(app, "Tu NIP quedó cambiado.");
    return false;
}

/// The first that is still empty takes the keyboard.
void draw_pin_fields(Ui& ui, ChangePinDialog& dialog)
{
    const auto line = [&](std::string_view caption, std::string& pin) {
        form_row(ui, caption,
                 [&](Ui& cell) { pin_field(cell, pin, {.width = 220, .focus = pin.empty(), .name = caption}); });
    };
    line("NIP actual:", dialog.current_pin);
    line("NIP nuevo:", dialog.new_pin);
    line("Repite el NIP:", dialog.new_pin_again);
}

/// Returns whether the dialog stays open.
bool draw_change_pin(ChangePinDialog& dialog, App& app, Ui& ui)
{
    const User user = get_logged_in_user(app);
    if (app.must_change_pin)
        label_wrapped(ui,
                      fmt::format("Por seguridad, el NIP de administración debe tener {} números o más. Elige uno "
                                  "nuevo para continuar.",
                                  pin_length(user.role).fewest));
    ui.space(4);
    draw_pin_fields(ui, dialog);
    error_text(ui, dialog.error);
    const Answer answer =
        answer_buttons(ui, "Guardar (Enter)", app.must_change_pin ? "Cerrar sesión" : "Regresar (Esc)");
    if (answer == Answer::No && app.must_change_pin)
        begin_logout(app);
    // Without an answer the dialog stays open; a No closes it, also when it has just begun the
    // logout.
    if (answer != Answer::Yes)
        return answer == Answer::None;
    // Lets go of the current field, so that the first empty one can take the keyboard in the next
    // frame.
    ui.context.release_focus();
    const bool complete = !dialog.current_pin.empty() && !dialog.new_pin.empty() && !dialog.new_pin_again.empty();
    // With a field still empty nothing is checked and no error is shown; the dialog just stays.
    return !complete || change_pin(dialog, app, user);
}

} // namespace

bool draw_dialog(ChangePinDialog& dialog, App& app, Ui& ui)
{
    return dialog_window(ui, "Cambiar mi NIP", 496, [&](Ui& body) { return draw_change_pin(dialog, app, body); });
}

} // namespace tendora
