/// What a phone sends when it wants something changed.
#pragma once

#include "comun/json.h"
#include "web/acciones/backend.h"

namespace tendora::web {

/// One of the five actions, asked for twice: as a preview, then confirmed.
struct Pedido {
    std::string tipo;
    std::int64_t id = 0;
    std::string huella; ///< the record as the phone last saw it
    std::string motivo;
    bool confirmar = false;
    std::optional<std::int64_t> nueva;
    std::optional<std::string> monto; ///< as typed
    std::optional<std::string> nip;
    std::optional<std::string> forma;
    std::optional<bool> devolver;

    JSON_FIELDS(tipo, id, huella, motivo, confirmar, nueva, monto, nip, forma, devolver)
    JSON_MAY_LACK(id, huella, motivo, confirmar)
};

struct PedidoCobro : VentaTarjeta {
    JSON_FIELDS(clave, lineas, telefono, nombre, total, pagada)
    JSON_MAY_LACK(clave, telefono, nombre, total, pagada)
    JSON_OBJECT_ONLY
};

struct PedidoAdmin {
    Json datos; ///< each operation reads it into a record of its own
    std::string motivo;

    JSON_FIELDS(datos, motivo)
    JSON_MAY_LACK(datos, motivo)
};

} // namespace tendora::web
