/// An action only reads, checks and says what it would do; `run_phone_action` shows that or carries it out.
#pragma once

#include "web/acciones/acciones.h"
#include "web/acciones/pedidos.h"

#include <functional>

namespace tendora::web {

struct ActionRequest {
    const ActionContext& context;
    const Pedido& pedido;
    std::string motivo; ///< trimmed
    std::optional<std::int64_t> open_shift;
};

struct ActionPlan {
    ActionAnswer preview;
    NewActionEntry entry;
    std::function<BackendResult<void>(Backend&)> change; ///< may refer to the request
    std::string done;
    bool needs_pin = false;
};

BackendResult<ActionPlan> adjust_stock_action(const ActionRequest& request);
BackendResult<ActionPlan> cancel_ticket_action(const ActionRequest& request);
BackendResult<ActionPlan> cancel_layaway_action(const ActionRequest& request);
BackendResult<ActionPlan> layaway_payment_action(const ActionRequest& request);
BackendResult<ActionPlan> cash_cut_action(const ActionRequest& request);

/// From 0 to `highest_amount`. `what` names it in the refusal: "el monto del abono".
BackendResult<Cents> parse_typed_amount(const std::optional<std::string>& text, std::string_view what);

std::string pieces_text(std::int64_t pieces);    ///< "1 pieza", "0 piezas"
std::string restock_phrase(std::int64_t pieces); ///< "regresarán 2 piezas"

} // namespace tendora::web
