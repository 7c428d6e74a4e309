/*
 * Looks for the faces under one fixed system folder and holds the table that maps characters in
 * texts to glyphs of the icon font. find_font_files() asks the disk anew at each call, while the
 * two spans point into constant arrays and stay valid for the whole run.
 */
#include "plataforma/fuentes.h"

#include <array>
#include <filesystem>

namespace tendora {

namespace {

constexpr const char* font_folder = "/usr/share/fonts/truetype/";

std::string existing(std::string_view file)
{
    std::string path = font_folder + std::string(file);
    std::error_code ignored;
    // When the look itself fails, exists() gives false, so a face that cannot be reached counts as
    // missing.
    return std::filesystem::exists(path, ignored) ? path : std::string();
}

// Characters may share a glyph: ✔ and ✓ both lead to 0xE5CA.
constexpr auto aliases = std::to_array<IconAlias>({
    {icon::cart, 0xE8CC},
    {icon::bell, 0xE7F4},
    {icon::ticket, 0xE873},
    {icon::tag, 0xE54E},
    {icon::card, 0xE870},
    {icon::people, 0xE7FB},
    {icon::calculator, 0xEA5F},
    {icon::inventory, 0xE1A1},
    {icon::chart, 0xE24B},
    {icon::money, 0xE227},
    {icon::person, 0xE7FD},
    {icon::gear, 0xE8B8},
    {icon::trash, 0xE872},
    {icon::print, 0xE8AD},
    {icon::lock, 0xE897},
    {icon::unlock, 0xE898},
    {icon::exit, 0xE879},
    {icon::calendar, 0xE916},
    {icon::show, 0xE8F4},
    {icon::hide, 0xE8F5},
    {icon::download, 0xE2C4},
    {U'⚠', 0xE002},
    {U'✔', 0xE5CA},
    {U'✓', 0xE5CA},
    {U'✕', icon::close},
    {U'⏳', 0xE88B},
    {U'⏱', 0xE425},
    {U'⏰', 0xE855},
    {U'⬆', 0xE5D8},
    {U'🌐', 0xE894},
    {U'📱', 0xE32C},
    {U'🔔', 0xE7F4},
    {U'🎁', 0xE8F6},
    {U'🔐', 0xE897},
    {U'🔓', 0xE898},
});

constexpr std::array characters{icon::edit, icon::close};

} // namespace

FontFiles find_font_files()
{
    FontFiles files{
        .regular = existing("open-sans/OpenSans-Regular.ttf"),
        .semibold = existing("open-sans/OpenSans-Semibold.ttf"),
        .mono = existing("dejavu/DejaVuSansMono.ttf"),
        .icons = existing("material-design-icons-iconfont/MaterialIcons-Regular.ttf"),
        .symbols = existing("dejavu/DejaVuSans.ttf"),
    };
    // Regular goes first, since semibold may inherit from it: with DejaVuSans.ttf alone installed,
    // regular, semibold and symbols all name that file.
    if (files.regular.empty())
        files.regular = files.symbols;
    if (files.semibold.empty())
        files.semibold = files.regular;
    return files;
}

std::span<const IconAlias> icon_aliases()
{
    return aliases;
}

std::span<const char32_t> icon_characters()
{
    return characters;
}

} // namespace tendora
