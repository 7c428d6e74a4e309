/// Where the faces of the letters and icons lie on this machine, and which icon stands for which character.
#pragma once

#include <span>
#include <string>
#include <string_view>

namespace tendora {

struct FontFiles {
    std::string regular;
    std::string semibold;
    std::string mono;
    std::string icons;   ///< empty when the icon font is not installed: buttons then show words
    std::string symbols; ///< for the few signs the text faces lack
};

/// The installed faces. A missing semibold face is replaced by the regular one, any other missing file is "".
FontFiles find_font_files();

/// The shop's texts and settings name icons by the characters of another icon font, and some signs (🔔 ⚠ ✔) have
/// none in the text faces. Each is drawn as the glyph `drawn_as` of the installed icon font.
struct IconAlias {
    char32_t in_text = 0;
    char32_t drawn_as = 0;
};
std::span<const IconAlias> icon_aliases();

/// Every character of the icon font that the program draws, without those that only aliases need.
std::span<const char32_t> icon_characters();

namespace icon {
// Known to texts under another font's character.
inline constexpr char32_t cart = 0xE7BF;
inline constexpr char32_t bell = 0xEA8F;
inline constexpr char32_t ticket = 0xE8A5;
inline constexpr char32_t tag = 0xE8EC;
inline constexpr char32_t card = 0xE8C7;
inline constexpr char32_t people = 0xE716;
inline constexpr char32_t calculator = 0xE8EF;
inline constexpr char32_t inventory = 0xE7B8;
inline constexpr char32_t chart = 0xE9D2;
inline constexpr char32_t money = 0xE825;
inline constexpr char32_t person = 0xE77B;
inline constexpr char32_t gear = 0xE713;
inline constexpr char32_t trash = 0xE74D;
inline constexpr char32_t print = 0xE749;
inline constexpr char32_t lock = 0xE72E;
inline constexpr char32_t unlock = 0xE785; ///< the cash drawer
inline constexpr char32_t exit = 0xF3B1;
inline constexpr char32_t calendar = 0xE787;
inline constexpr char32_t show = 0xE890;
inline constexpr char32_t hide = 0xED1A;
inline constexpr char32_t download = 0xEDE1;
// Characters of the installed font.
inline constexpr char32_t edit = 0xE3C9;
inline constexpr char32_t close = 0xE5CD;
} // namespace icon

} // namespace tendora
