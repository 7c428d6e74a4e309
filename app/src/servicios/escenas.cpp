/*
 * Reads from the environment which screen, tab and scenes are wanted for pictures.
 */
#include "servicios/escenas.h"

#include "comun/dinero.h"
#include "comun/texto.h"

#include <cstdlib>

namespace tendora {

bool scene_wanted(const char* variable)
{
    return std::getenv(variable) != nullptr;
}

std::string scene_value(const char* variable)
{
    const char* value = std::getenv(variable);
    // A missing variable gives an empty text, because a string must not be built from a null
    // pointer.
    return value ? value : "";
}

std::optional<std::string> wanted_screen()
{
    if (!scene_wanted("TENDORA_PANTALLA"))
        return std::nullopt;
    return to_lower(scene_value("TENDORA_PANTALLA"));
}

std::optional<std::size_t> wanted_tab()
{
    const auto tab = parse_signed_int(scene_value("TENDORA_PESTANA"));
    // Negative numbers are refused before the cast, which would turn -1 into a huge index.
    if (!wanted_screen() || !tab || *tab < 0)
        return std::nullopt;
    return static_cast<std::size_t>(*tab);
}

} // namespace tendora
