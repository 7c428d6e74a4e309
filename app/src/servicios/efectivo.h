/// Money in and out of the drawer without a sale.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"
#include "servicios/autorizacion.h"

namespace tendora {

/// Open the dialog when a shift is open (see `ensure_shift_started`).
void open_withdrawal_dialog(App& app);
void open_deposit_dialog(App& app);

/// "Retiro de efectivo" and "Meter dinero a la caja". It acts for whoever is logged in, also on a screen that an
/// administrator has opened for them.
struct CashMovementDialog {
    static constexpr Right needs = everybody;

    bool is_deposit = false;
    ApprovalForm approval; ///< its error line is the dialog's
    std::string amount;
    std::string reason;
};
bool draw_dialog(CashMovementDialog& dialog, App& app, Ui& ui);

} // namespace tendora
