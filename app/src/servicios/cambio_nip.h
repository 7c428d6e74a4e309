/// Everybody's own PIN.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// The contents of the window "Cambiar mi NIP". Returns whether the dialog stays open. `dialog` must not lie in
/// `app.modal`.
bool draw_change_pin(ChangePinDialog& dialog, App& app, Ui& ui);

} // namespace tendora
