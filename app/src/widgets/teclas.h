/// The inside of `action_button`: which part of a label names keys.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct ButtonFace {
    std::string_view text;
    std::vector<std::string> keys;
};

/// "Borrar (Supr/Ctrl+Z)" is the text "Borrar" and two keys; "Pagar (efectivo)" is all text.
ButtonFace split_key_names(std::string_view label);

} // namespace tendora
