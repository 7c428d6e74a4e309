/// Scenes are states of the program for pictures, chosen by environment variables whose names begin with TENDORA_.
/// Each screen stages its own in its `escenas.cpp`. All are asked, whichever screen is shown; a scene that cannot
/// be staged is left out.
#pragma once

#include <cstddef>
#include <optional>
#include <string>

namespace tendora {

bool scene_wanted(const char* variable); ///< it is set, whatever to
std::string scene_value(const char* variable);

/// TENDORA_PANTALLA in small letters: part of a screen's name, or the name of a scene, such as "retiro".
std::optional<std::string> wanted_screen();

std::optional<std::size_t> wanted_tab(); ///< TENDORA_PESTANA, along with TENDORA_PANTALLA

} // namespace tendora
