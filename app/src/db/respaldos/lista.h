/// The backups that lie in the folders, known by their names alone.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

inline constexpr std::string_view daily_backup_prefix = "tendora_";
inline constexpr std::string_view manual_backup_prefix = "tendora_manual_";
inline constexpr std::string_view before_restore_prefix = "antes_de_restaurar_";
inline constexpr std::string_view other_data_prefix = "otros_datos_";

struct BackupEntry {
    std::filesystem::path path;
    std::string label; ///< "jue 5 mar 2026, 10:15 (hecho a mano)"
    std::string place;
    std::string sort_key;
    std::uint64_t size = 0;

    bool operator==(const BackupEntry&) const = default;
};

/// Newest first; a folder that cannot be listed is left out. `place_of` is `describe_backup_place`
/// (plataforma/lugares.h).
std::vector<BackupEntry> list_backups(std::span<const std::string> folders,
                                      const std::function<std::string(const std::filesystem::path&)>& place_of);

bool is_backup_name(std::string_view name);
std::optional<std::string> parse_daily_backup_name(std::string_view name); ///< its day, in the stored form

std::vector<std::string> collect_folder_texts(std::span<const std::filesystem::path> folders);

/// However many slashes stand between or behind its names.
bool has_folder(std::span<const std::string> folders, const std::filesystem::path& folder);

} // namespace tendora
