/// Where the faces of the letters and icons lie on this machine, and which icon stands for which character.
#pragma once

#include <span>
#include <string>
#include <string_view>

namespace tendora {

struct FontFiles {
    std::string regular;
    std::string semibold;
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
inline constexpr char32_t search = 0xE8B6;
inline constexpr char32_t edit = 0xE3C9;
inline constexpr char32_t warning = 0xE002;
inline constexpr char32_t error = 0xE000;
inline constexpr char32_t info = 0xE88E;
inline constexpr char32_t help = 0xE887;
inline constexpr char32_t check = 0xE5CA;
inline constexpr char32_t close = 0xE5CD;
inline constexpr char32_t phone = 0xE0CD;
inline constexpr char32_t message = 0xE0B7;
inline constexpr char32_t mobile = 0xE32C;
inline constexpr char32_t globe = 0xE894;
inline constexpr char32_t gift = 0xE8F6;
inline constexpr char32_t plus = 0xE145;
inline constexpr char32_t minus = 0xE15B;
inline constexpr char32_t left = 0xE5CB;
inline constexpr char32_t right = 0xE5CC;
inline constexpr char32_t up = 0xE5CE;
inline constexpr char32_t down = 0xE5CF;
inline constexpr char32_t back = 0xE5C4;
inline constexpr char32_t backspace = 0xE14A;
inline constexpr char32_t undo = 0xE166;
inline constexpr char32_t star = 0xE838;
inline constexpr char32_t upload = 0xE2C6;
inline constexpr char32_t folder = 0xE2C7;
inline constexpr char32_t hourglass = 0xE88B;
inline constexpr char32_t clock = 0xE192;
inline constexpr char32_t refresh = 0xE5D5;
inline constexpr char32_t history = 0xE889;
inline constexpr char32_t save = 0xE161;
inline constexpr char32_t restore = 0xE8B3;
inline constexpr char32_t swap = 0xE8D4;
inline constexpr char32_t wallet = 0xE850;
inline constexpr char32_t percent = 0xEB58;
inline constexpr char32_t truck = 0xE558;
inline constexpr char32_t store = 0xE8D1;
inline constexpr char32_t more = 0xE5D4;
inline constexpr char32_t copy = 0xE14D;
inline constexpr char32_t link = 0xE157;
inline constexpr char32_t open = 0xE89E;
inline constexpr char32_t mail = 0xE0BE;
inline constexpr char32_t image = 0xE3F4;
inline constexpr char32_t qr = 0xEF6B;
inline constexpr char32_t block = 0xE14B;
inline constexpr char32_t cloud = 0xE2C3;
} // namespace icon

} // namespace tendora
