/// Money in and out of the drawer without a sale, and the drawer itself.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

#include <string_view>

namespace tendora {

/// Open the dialog when a shift is open (see `ensure_shift_started`).
void open_withdrawal_dialog(App& app);
void open_deposit_dialog(App& app);

/// The contents of the window "Retiro de efectivo" or "Meter dinero a la caja", 576 wide. Returns whether the
/// dialog stays open. `dialog` must not lie in `app.modal`, where the next dialog may be put.
bool draw_cash_dialog_body(CashMovementDialog& dialog, App& app, Ui& ui);

/// Sends the pulse and writes down who opened the drawer and what for. Nothing happens in a shop without a drawer
/// that opens by itself.
void open_cash_drawer(App& app, std::string_view reason);

/// Asks "¿Abrir el cajón?" if the shop has a drawer that opens by itself.
void ask_to_open_drawer(App& app, std::string_view purpose);

/// The question and the window with the reason, while they are wanted. Draw them after the dialogs: they lie above
/// them, and one Enter answers only the uppermost.
void draw_drawer_windows(App& app, Ui& ui);

} // namespace tendora
