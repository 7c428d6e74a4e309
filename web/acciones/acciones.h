/// The five actions of a phone: stock, a ticket's cancellation, a layaway's payment or cancellation, the cash cut.
#pragma once

#include "web/acciones/cambio.h"

#include <variant>

namespace tendora::web {

struct Pedido;

/// What would happen.
struct ActionAnswer {
    std::vector<std::string> texto;
    std::vector<std::string> avisos;

    JSON_FIELDS(texto, avisos)
};

struct ActionDone {
    bool hecho = true;
    std::string mensaje;

    JSON_FIELDS(hecho, mensaje)
};

using ActionOutcome = BackendResult<std::variant<ActionAnswer, ActionDone>>;

/// Without `confirmar` it writes nothing. With it, every check runs again on the data as they are now.
ActionOutcome run_phone_action(const ActionContext& context, const Pedido& pedido);

} // namespace tendora::web
