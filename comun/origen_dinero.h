/// Where the money of a wage or of a bale comes from.
#pragma once

#include "comun/error.h"

#include <array>
#include <string_view>

namespace tendora {

struct MoneySource {
    std::string_view code; ///< as stored
    std::string_view label;
};

/// The only one that does more than being written down: it withdraws from the open shift.
inline constexpr std::string_view drawer_source = "caja";
inline constexpr std::string_view default_money_source = "bolsa";

/// In the order in which they are offered.
inline constexpr std::array<MoneySource, 4> money_sources{{
    {drawer_source, "Efectivo de la caja"},
    {"ventas", "Ventas del negocio (ya retiradas de la caja)"},
    {default_money_source, "Su bolsa (efectivo propio)"},
    {"cuenta", "Su cuenta (transferencia o tarjeta)"},
}};

Result<void> check_money_source(std::string_view code);
std::string_view get_money_source_label(std::string_view code); ///< "—" for a text that is no code

} // namespace tendora
