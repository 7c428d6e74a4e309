/// The program among the applications and on the desktop.
#pragma once

#include <filesystem>
#include <span>
#include <string>

namespace tendora {

/// Makes "Tendora" on the desktop and among the applications start that program. A desktop asks whether an entry
/// that has changed can be trusted. Works in a thread of its own and keeps every failure to itself.
void refresh_desktop_shortcut(const std::filesystem::path& program, const std::filesystem::path& data_dir,
                              std::span<const unsigned char> icon_png);

/// A desktop entry, quoted by its own rules.
std::string desktop_entry(const std::filesystem::path& program, const std::filesystem::path& icon);

/// The user's desktop as their settings name it.
std::filesystem::path find_desktop_folder(const std::filesystem::path& home, std::string_view user_dirs);

} // namespace tendora
