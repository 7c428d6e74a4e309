/// Colours, and the names of those that every screen shares.
#pragma once

#include <cstdint>

namespace tendora {

struct Color {
    std::uint8_t r = 0;
    std::uint8_t g = 0;
    std::uint8_t b = 0;
    std::uint8_t a = 0;

    bool operator==(const Color&) const = default;

    constexpr bool visible() const { return a != 0; }
    /// The same colour, `part` (0 to 1) as opaque as before.
    constexpr Color faded(float part) const { return {r, g, b, static_cast<std::uint8_t>(a * part + .5f)}; }
};

constexpr Color rgb(int r, int g, int b, int a = 255)
{
    return {static_cast<std::uint8_t>(r), static_cast<std::uint8_t>(g), static_cast<std::uint8_t>(b),
            static_cast<std::uint8_t>(a)};
}

namespace color {
inline constexpr Color clear{};
inline constexpr Color white = rgb(255, 255, 255);
inline constexpr Color dark = rgb(25, 29, 36);     ///< body text
inline constexpr Color muted = rgb(96, 103, 114);  ///< captions, secondary text
inline constexpr Color primary = rgb(20, 84, 150); ///< main buttons, links, the focus
inline constexpr Color red = rgb(190, 38, 38);     ///< errors, dangerous actions
inline constexpr Color green = rgb(22, 112, 62);   ///< money that comes in, success
inline constexpr Color amber = rgb(255, 226, 160); ///< notices
inline constexpr Color caution = rgb(150, 85, 0);  ///< text that asks for attention without being an error
inline constexpr Color navy = rgb(19, 33, 52);     ///< top bar and navigation
inline constexpr Color light = rgb(236, 239, 243); ///< secondary buttons
inline constexpr Color light_red = rgb(253, 238, 238);
inline constexpr Color light_blue = rgb(232, 240, 250); ///< what is selected
inline constexpr Color border = rgb(222, 226, 233);
inline constexpr Color hover_border = rgb(170, 182, 200);
inline constexpr Color field_border = rgb(172, 182, 197);
inline constexpr Color field_hover_border = rgb(120, 133, 153);
inline constexpr Color panel = rgb(244, 245, 248);  ///< behind the cards
inline constexpr Color stripe = rgb(248, 249, 251); ///< every other row of a table
} // namespace color

} // namespace tendora
