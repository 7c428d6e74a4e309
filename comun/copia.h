/// What a second computer, which works on a copy of the till's data, is told when it may not do something.
#pragma once

#include <string_view>

namespace tendora {

inline constexpr std::string_view only_at_the_till =
    "Ventas, cobros, turnos, apartados, monedero, usuarios y papelera solo se manejan en la caja del negocio. Este "
    "cambio no se guardó.";

/// The till's answer to whoever is no administrator, or no longer. It ends the second computer's session.
inline constexpr std::string_view only_for_administration = "Esta sección es solo para administración.";

} // namespace tendora
