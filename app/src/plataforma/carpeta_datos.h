/// The folder that holds the shop's data.
#pragma once

#include <filesystem>

namespace tendora {

inline constexpr const char* store_file = "tendora.db";
inline constexpr const char* till_marker = ".caja";             ///< this computer was chosen as the till
inline constexpr const char* connection_file = "conectado.txt"; ///< this computer works on another one's data
inline constexpr const char* updates_folder = "actualizaciones";

/// "datos" beside the program when the shop already lives there or can be written there, else the user's own folder
/// for this program, which is created. A downloaded version belongs to the data folder that it lies in.
std::filesystem::path resolve_data_dir();

/// The same choice between two given folders.
std::filesystem::path choose_data_dir(const std::filesystem::path& beside_program,
                                      const std::filesystem::path& users_own);

/// What XDG_DATA_HOME names, or its usual place.
std::filesystem::path user_data_home();

/// The same for XDG_CONFIG_HOME.
std::filesystem::path user_config_home();

/// Relative to the current folder when the system knows no other.
std::filesystem::path home_folder();

} // namespace tendora
