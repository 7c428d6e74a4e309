/// Versions are numbers between points: 1.10 comes after 1.9, and 1.2 is 1.2.0.
#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace tendora {

struct Version {
    std::array<std::uint32_t, 4> numbers{};

    auto operator<=>(const Version&) const = default;
};

std::optional<Version> parse_version(std::string_view text);
std::string format_version(const Version& version); ///< "1.2.0"; only digits and points, whatever was parsed

} // namespace tendora
