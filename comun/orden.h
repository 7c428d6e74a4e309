/// The order in which lists show texts.
#pragma once

#include <string>
#include <string_view>

namespace tendora {

/// What is compared byte by byte: lower case without accents; ñ stays and comes after z.
std::string sort_text_key(std::string_view text);

} // namespace tendora
