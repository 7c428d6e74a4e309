/// The web app's files, which are part of the program.
#pragma once

#include <span>
#include <string_view>

namespace tendora::web {

struct EmbeddedAsset {
    std::string_view name;
    std::string_view bytes;
};

std::span<const EmbeddedAsset> embedded_assets(); ///< sorted by name; written by cmake/assets.cmake

} // namespace tendora::web
