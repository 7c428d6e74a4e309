/// An administrator approves on the spot, with their PIN, or from a phone.
#pragma once

#include "estado/app.h"
#include "estado/permiso.h"
#include "gui/ui.h"
#include "widgets/kit.h"

#include <optional>
#include <string>

namespace tendora {

/// Part of the dialogs that may need an approval.
struct ApprovalForm {
    std::optional<Id> chosen_admin;
    std::string pin;
    std::string error;
    PhoneRequestState phone; ///< for `request_phone_permission`
};

/// The drop-down of administrators, which follows the caption "Autoriza:". The first one is chosen until somebody
/// chooses.
void draw_admin_picker(Ui& ui, App& app, std::optional<Id>& chosen);

/// One row: who approves, and their PIN. For dialogs that need an approval now and then.
void draw_approval_row(Ui& ui, App& app, std::optional<Id>& chosen, std::string& pin);

/// "Autorización de administración": an administrator opens one screen for whoever is logged in.
struct AuthorizationDialog {
    static constexpr Right needs = everybody;

    Screen target = Screen::Cobrar;
    ApprovalForm approval;
};
bool draw_dialog(AuthorizationDialog& dialog, App& app, Ui& ui);

/// "Pedir autorización", which stands in the place of what whoever acts may not do on this screen.
void draw_authorization_button(App& app, Ui& ui, ButtonLook look);

} // namespace tendora
