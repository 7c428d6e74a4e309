/// Money in and out of the drawer without a sale.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// Open the dialog when a shift is open (see `ensure_shift_started`).
void open_withdrawal_dialog(App& app);
void open_deposit_dialog(App& app);

/// The contents of the window "Retiro de efectivo" or "Meter dinero a la caja", 576 wide. Returns whether the
/// dialog stays open. `dialog` must not lie in `app.modal`, where the next dialog may be put.
bool draw_cash_dialog_body(CashMovementDialog& dialog, App& app, Ui& ui);

} // namespace tendora
