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
    FolderHold folder_hold;           ///< by which this window keeps others from its draft
    std::vector<Category> categories; ///< as they were when the cart was last changed
    std::optional<WalletSummary> sale_customer;
    std::optional<ExchangeReturn> pending_exchange; ///< see `begin_exchange`
    std::optional<UndoSnapshot> undo_snapshot;
    std::optional<LastChange> last_change;

    std::string price_entry;
    std::optional<std::size_t> renaming_line;
    std::optional<std::size_t> line_to_reveal; ///< has just got a piece: the list scrolls there

    std::vector<PriceSuggestion> price_suggestions;
    std::optional<std::int64_t> suggestions_mark; ///< the pieces ever sold when they were last considered

    CartSource cart_source() const { return has_draft ? CartSource::Draft : CartSource::Elsewhere; }

    /// Who sits down next has not been given the administrator's yes.
    void drop_exchange_approval()
    {
        if (pending_exchange)
            pending_exchange->approver.reset();
    }

    void clear_at_logout()
    {
        price_entry.clear();
        drop_exchange_approval();
    }
};

} // namespace tendora
