#include "servicios/autorizacion.h"

#include "db/bitacora.h"
#include "db/lecturas.h"
#include "db/usuarios.h"
#include "servicios/respuesta.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {
namespace {

constexpr float picker_width = 190;
constexpr float pin_width = 140;

/// Returns whether the dialog stays open.
bool authorize_screen(AuthorizationDialog& dialog, App& app)
{
    ApprovalForm& approval = dialog.approval;
    if (!approval.chosen_admin) {
        approval.error = "No hay administradores registrados.";
        return true;
    }
    const Result<User> admin = authorize_admin_pin(app.db, *approval.chosen_admin, approval.pin);
    if (!admin) {
        approval.error = display_app_error(admin.error());
        approval.pin.clear();
        return true;
    }
    (void)write_audit(app.db, admin->id, "entrada", admin->name); // no reason to keep them out
    app.temp_auth = TempAuthorization{.admin = *admin, .screen = dialog.target};
    go_to_screen(app, dialog.target);
    return false;
}

/// Returns whether the dialog stays open. What was wrong is emptied, to be typed again.
bool change_pin(ChangePinDialog& dialog, App& app, const User& user)
{
    const Result<std::optional<User>> known = verify_pin(app.db, user.id, dialog.current_pin);
    if (!known || !*known) {
        dialog.error = known ? "El NIP actual no es correcto." : display_app_error(known.error());
        dialog.current_pin.clear();
        return true;
    }
    Result<void> changed = invalid("Los NIP no coinciden.");
    if (dialog.new_pin == dialog.new_pin_again)
        changed =
            update_user(app.db, user, user.id,
                        {.name = user.name, .new_pin = dialog.new_pin, .role = user.role, .active = user.active});
    if (!changed) {
        dialog.error = display_app_error(changed.error());
        dialog.new_pin.clear();
        dialog.new_pin_again.clear();
        return true;
    }
    set_status(app, "Tu NIP quedó cambiado.");
    return false;
}

/// The first that is still empty takes the keyboard.
void draw_pin_fields(Ui& ui, ChangePinDialog& dialog)
{
    ui.table(2, {.between = {16, 12}}, [&](Ui& form) {
        const auto line = [&](std::string_view caption, std::string& pin) {
            label(form, caption);
            pin_field(form, pin, {.width = 220, .focus = pin.empty(), .name = caption});
            form.end_row();
        };
        line("NIP actual:", dialog.current_pin);
        line("NIP nuevo:", dialog.new_pin);
        line("Repite el NIP:", dialog.new_pin_again);
    });
}

} // namespace

void draw_admin_picker(Ui& ui, App& app, std::optional<Id>& chosen)
{
    const std::vector<User> admins = remembered(app.db, list_active_admins).value_or(std::vector<User>{});
    if (!chosen && !admins.empty())
        chosen = admins.front().id;
    std::vector<std::string> names;
    for (const User& admin : admins)
        names.push_back(admin.name);
    const auto at = std::ranges::find(admins, chosen, [](const User& admin) { return std::optional(admin.id); });
    const int selected = at == admins.end() ? -1 : static_cast<int>(at - admins.begin());

    label(ui, "Autoriza:");
    if (const std::optional<int> choice = combo_box(ui, selected, names, picker_width, ""))
        chosen = admins[static_cast<std::size_t>(*choice)].id;
}

void draw_approval_row(Ui& ui, App& app, std::optional<Id>& chosen, std::string& pin)
{
    ui.row([&](Ui& row) {
        draw_admin_picker(row, app, chosen);
        row.space(6);
        label(row, "NIP:");
        pin_field(row, pin, {.width = pin_width, .name = "NIP"});
    });
}

bool draw_admin_authorization(AuthorizationDialog& dialog, App& app, Ui& ui)
{
    label_wrapped(ui, fmt::format("\"{}\" necesita autorización. La sesión de {} sigue abierta.",
                                  screen_name(dialog.target), app.user ? app.user->name : ""));
    ui.space(4);
    ui.table(2, {.between = {16, 12}}, [&](Ui& form) {
        draw_admin_picker(form, app, dialog.approval.chosen_admin);
        form.end_row();
        label(form, "NIP:");
        pin_field(form, dialog.approval.pin, {.width = picker_width, .focus = true, .name = "NIP"});
        form.end_row();
    });
    error_text(ui, dialog.approval.error);
    switch (answer_buttons(ui, "Autorizar (Enter)", "Regresar (Esc)")) {
    case Answer::Yes:
        return authorize_screen(dialog, app);
    case Answer::No:
        return false;
    case Answer::None:
        break;
    }
    return true;
}

bool draw_change_pin(ChangePinDialog& dialog, App& app, Ui& ui)
{
    const User user = app.user ? *app.user : get_acting_user(app);
    const int least_digits = user.is_admin() ? 6 : 4;
    if (dialog.required)
        label_wrapped(ui,
                      fmt::format("Por seguridad, el NIP de administración debe tener {} números o más. Elige uno "
                                  "nuevo para continuar.",
                                  least_digits));
    ui.space(4);
    draw_pin_fields(ui, dialog);
    error_text(ui, dialog.error);
    const Answer answer =
        answer_buttons(ui, "Guardar (Enter)", dialog.required ? "Cerrar sesión" : "Regresar (Esc)");
    if (answer == Answer::No && dialog.required)
        reset_session(app);
    if (answer != Answer::Yes)
        return answer == Answer::None;
    ui.context.release_focus();
    const bool complete = !dialog.current_pin.empty() && !dialog.new_pin.empty() && !dialog.new_pin_again.empty();
    return !complete || change_pin(dialog, app, user);
}

} // namespace tendora
