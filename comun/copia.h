/// What a second computer, which works on a copy of the till's data, is told when it may not change something.
#pragma once

#include <string_view>

namespace tendora {

inline constexpr std::string_view only_at_the_till =
    "Ventas, cobros, turnos, apartados, monedero, usuarios y papelera solo se manejan en la caja del negocio. Este "
    "cambio no se guardó.";

} // namespace tendora
