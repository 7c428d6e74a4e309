/// The ticket in progress, as far as it concerns more than the screen "Cobrar": its draft, undoing, exchanges.
#pragma once

#include "db/ventas/devolucion.h"
#include "estado/app.h"

#include <string>
#include <string_view>

namespace tendora {

/// At the start, before the draft is touched: of several windows on one data folder, only the first keeps its
/// ticket there.
void claim_draft(App& app);

/// At the start: the ticket that was being rung up when the program ended.
void recover_draft(App& app);

/// Stores the cart if it has changed. A failure is reported once.
void keep_draft(App& app);

/// Every screen begins anew, but the pieces on the counter stay, and replace the backup's draft. They keep a
/// category only where the restored one is the same.
void keep_only_pieces_after_restore(App& app);

/// At a login, when pieces are waiting.
void announce_recovered_ticket(App& app);

/// Call it before changing the cart. There is one level: it replaces the last one.
void save_undo_snapshot(App& app, std::string label);
std::string_view name_undo(const App& app); ///< what would be undone; empty: nothing
void apply_undo(App& app);

/// "Ir a Cobrar con el saldo": sets the ticket in progress aside, and goes there with the exchange's credit. While
/// nothing is being rung up, undoing brings that ticket back, until a logout or the next sale without an exchange.
void begin_exchange(App& app, ExchangeReturn exchange);

} // namespace tendora
