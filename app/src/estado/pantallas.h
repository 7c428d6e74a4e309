/// The thirteen screens.
#pragma once

#include <cstdint>

namespace tendora {

// Stored in one byte and numbered from 0 in this order; `TempAuthorization` begins with the first.
enum class Screen : std::uint8_t {
    Cobrar,
    Avisos,
    Tickets,
    Apartados,
    Creditos,
    Clientes,
    Caja,
    Inventario,
    Reportes,
    Usuarios,
    Configuracion,
    Pagos,
    Papelera,
};

} // namespace tendora
