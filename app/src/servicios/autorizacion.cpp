/*
 * Lets an administrator open a screen for somebody whose own session goes on. The button opens a
 * dialog for the current screen; it is settled either by an administrator's PIN or by a permission
 * given from a phone. Both ways end in begin_authorization, which records the temporary
 * authorization in the app and moves to the screen. The administrator picker and the approval row
 * can also be drawn by other windows.
 */
#include "servicios/autorizacion.h"

#include "db/base/bitacora.h"
#include "db/usuarios/usuarios.h"
#include "estado/avisos.h"
#include "servicios/lectura.h"
#include "servicios/pantallas.h"
#include "servicios/permiso.h"
#include "servicios/sesion.h"
#include "web/avisos/permisos.h"
#include "widgets/campos.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {
namespace {

constexpr float picker_width = 190;
constexpr float pin_width = 140;

/// `grant` is null unless it came from a phone.
void begin_authorization(App& app, const User& admin, Screen screen, std::shared_ptr<FiledRequest> grant)
{
    // A phone's permission is marked as used before the screen opens.
    if (grant)
        web::mark_permission_used(*grant->hub, grant->id);
    // With a PIN this stores null, which also drops the request left by an earlier phone
    // permission.
    app.alerts.permission_request = std::move(grant);
    // Set before the change of screen, so that go_to_screen already finds the authorization in
    // place.
    app.temp_auth = TempAuthorization{.admin = admin, .screen = screen};
    go_to_screen(app, screen);
}

/// Returns whether the dialog stays open.
bool authorize_screen(AuthorizationDialog& dialog, App& app)
{
    ApprovalForm& approval = dialog.approval;
    // Empty only if the picker had no administrator to preselect.
    if (!approval.chosen_admin) {
        approval.error = "No hay administradores registrados.";
        return true;
    }
    const Result<User> admin = authorize_admin_pin(app.db, *approval.chosen_admin, approval.pin);
    if (!admin) {
        approval.error = display_app_error(admin.error());
        // The refused PIN is wiped so that the next try starts from an empty field; the chosen
        // administrator stays.
        approval.pin.clear();
        return true;
    }
    (void)write_audit(app.db, admin->id, "entrada", admin->name); // no reason to keep them out
    begin_authorization(app, *admin, dialog.target, nullptr);
    return false;
}

/// Returns whether the dialog stays open.
bool draw_admin_authorization(AuthorizationDialog& dialog, App& app, Ui& ui)
{
    label_wrapped(ui, fmt::format("\"{}\" necesita autorización. La sesión de {} sigue abierta.",
                                  screen_name(dialog.target), app.user ? app.user->name : ""));
    ui.space(4);
    form_row(ui, "Autoriza:", [&](Ui& cell) { draw_admin_picker(cell, app, dialog.approval.chosen_admin); });
    form_row(ui, "NIP:", [&](Ui& cell) {
        pin_field(cell, dialog.approval.pin, {.width = picker_width, .focus = true, .name = "NIP"});
    });
    error_text(ui, dialog.approval.error);
    const std::string action = fmt::format("Entrar a {}", screen_name(dialog.target));
    // Asked in each picture, so a permission that arrives opens the screen without a click on the
    // buttons below.
    if (const auto admin = request_phone_permission(app, ui, dialog.approval.pin, dialog.approval.phone, action)) {
        begin_authorization(app, *admin, dialog.target, dialog.approval.phone.filed);
        return false;
    }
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

} // namespace

void draw_admin_picker(Ui& ui, App& app, std::optional<Id>& chosen)
{
    const std::vector<User>& admins = look_up(app, list_active_admins);
    // Preselects the first administrator, and writes the choice back to the caller, so the person
    // shown is also the one whose PIN is checked.
    if (!chosen && !admins.empty())
        chosen = admins.front().id;
    std::vector<std::string> names;
    for (const User& admin : admins)
        names.push_back(admin.name);
    // The projection wraps each id in an optional to match `chosen`. If the chosen id is no longer
    // in the list, nothing is shown as selected, but `chosen` keeps its value.
    const auto at = std::ranges::find(admins, chosen, [](const User& admin) { return std::optional(admin.id); });
    const int selected = at == admins.end() ? -1 : static_cast<int>(at - admins.begin());

    // `names` was filled in the order of `admins`, so the index chosen in the box fits both.
    if (const std::optional<int> choice = combo_box(ui, selected, names, picker_width, ""))
        chosen = admins[static_cast<std::size_t>(*choice)].id;
}

void draw_approval_row(Ui& ui, App& app, std::optional<Id>& chosen, std::string& pin)
{
    ui.row([&](Ui& row) {
        label(row, "Autoriza:");
        draw_admin_picker(row, app, chosen);
        row.space(6);
        label(row, "NIP:");
        // Asks for the focus only while the PIN is empty, so it does not pull the cursor back once
        // typing has begun.
        pin_field(row, pin, {.width = pin_width, .focus = pin.empty(), .name = "NIP"});
    });
}

bool draw_dialog(AuthorizationDialog& dialog, App& app, Ui& ui)
{
    return dialog_window(ui, "Autorización de administración", 496,
                         [&](Ui& body) { return draw_admin_authorization(dialog, app, body); });
}

void draw_authorization_button(App& app, Ui& ui, ButtonLook look)
{
    if (action_button(ui, "Pedir autorización", look, 240).clicked)
        app.modal = AuthorizationDialog{.target = app.screen};
}

} // namespace tendora
