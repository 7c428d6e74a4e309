/// The cash drawer. It hangs on the receipt printer, and opens when that receives a pulse.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

#include <string_view>

namespace tendora {

/// Sends the pulse and writes down who opened the drawer and what for. Nothing happens in a shop without a drawer
/// that opens by itself. Without an `opener`, it is whoever acts on the screen.
void open_cash_drawer(App& app, std::string_view reason, std::optional<Id> opener = {});

/// Asks "¿Abrir el cajón?" if the shop has a drawer that opens by itself, and a printer to open it.
void ask_to_open_drawer(App& app, std::string_view purpose, std::optional<Id> opener = {});

/// The question and the window with the reason, while they are wanted. Draw them after the dialogs: they lie above
/// them, and one Enter answers only the uppermost.
void draw_drawer_windows(App& app, Ui& ui);

} // namespace tendora
