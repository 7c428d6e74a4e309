/// An administrator approves on the spot, with their PIN.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

#include <optional>
#include <string>

namespace tendora {

/// The drop-down of administrators, which follows the caption "Autoriza:". The first one is chosen until somebody
/// chooses.
void draw_admin_picker(Ui& ui, App& app, std::optional<Id>& chosen);

/// One row: who approves, and their PIN. For dialogs that need an approval now and then.
void draw_approval_row(Ui& ui, App& app, std::optional<Id>& chosen, std::string& pin);

/// The contents of the window "Autorización de administración". Returns whether the dialog stays open. `dialog`
/// must not lie in `app.modal`.
bool draw_admin_authorization(AuthorizationDialog& dialog, App& app, Ui& ui);

} // namespace tendora
