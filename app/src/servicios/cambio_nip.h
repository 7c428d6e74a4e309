/// Everybody's own PIN.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// "Cambiar mi NIP". While `App::must_change_pin` is set, it can be left only by logging out.
struct ChangePinDialog {
    static constexpr Right needs = everybody;

    std::string current_pin;
    std::string new_pin;
    std::string new_pin_again;
    std::string error;
};
bool draw_dialog(ChangePinDialog& dialog, App& app, Ui& ui);

} // namespace tendora
