/// What the screen "Cobrar" remembers: the ticket in progress and what goes with it.
#pragma once

#include "db/inventario/inventario.h"
#include "db/monedero/monedero.h"
#include "db/ventas/carrito.h"
#include "db/ventas/devolucion.h"
#include "plataforma/candado.h"

#include <optional>
#include <string>
#include <vector>

namespace tendora {

struct UndoSnapshot {
    std::string label; ///< what would be undone: "quitar pieza"
    Cart cart;
};

/// An exchange came between. Only the cashier knows whose pieces these are, so they are offered and never come back
/// by themselves.
struct InterruptedTicket {
    Cart cart;
    std::optional<WalletSummary> customer;
    std::string price_entry; ///< what was typed for it and not entered
};

/// Of the last sale paid with cash; it stays in sight until the next ticket begins.
struct LastChange {
    Cents change = 0;
    Cents received = 0;
    Cents total = 0;
};

struct SaleState {
    Cart cart;
    Cart saved_draft;                 ///< as the store has it
    bool has_draft = true;            ///< false: the store keeps the ticket of another window, which came first
    bool draft_is_unread = false;     ///< it could not be read at the start
    FolderHold folder_hold;           ///< by which this window keeps others from its draft
    std::vector<Category> categories; ///< as they were when the cart was last changed
    std::optional<WalletSummary> sale_customer;
    std::optional<ExchangeReturn> pending_exchange; ///< see `begin_exchange`
    std::optional<UndoSnapshot> undo_snapshot;
    std::vector<InterruptedTicket> interrupted; ///< the last one comes back first
    std::optional<LastChange> last_change;

    std::string price_entry;
    std::string refused_entry; ///< what `price_entry` held when it was last refused: the next text takes its place
    std::string scanned;       ///< a code that another field caught; the screen rings it up next
    std::optional<std::size_t> picked_place; ///< in the catalogue, by a key over a window: rung up next
    std::optional<std::size_t> renaming_line;
    std::string former_name;                   ///< of that line
    std::optional<std::size_t> line_to_reveal; ///< has just got a piece: the list scrolls there

    std::vector<PriceSuggestion> price_suggestions;
    std::optional<std::int64_t> suggestions_mark; ///< the pieces ever sold when they were last considered

    bool entry_was_refused() const { return !price_entry.empty() && price_entry == refused_entry; }

    CartSource cart_source() const { return has_draft ? CartSource::Draft : CartSource::Elsewhere; }

    /// Who sits down next has not been given the administrator's yes.
    void drop_exchange_approval()
    {
        if (pending_exchange)
            pending_exchange->approver.reset();
    }

    /// Pieces on the counter stay. Without any, the next person begins with the next customer.
    void clear_at_logout()
    {
        price_entry.clear();
        scanned.clear();
        picked_place.reset();
        drop_exchange_approval();
        interrupted.clear();
        if (!cart.items.empty())
            return;
        sale_customer.reset();
        pending_exchange.reset();
        last_change.reset();
    }
};

} // namespace tendora
