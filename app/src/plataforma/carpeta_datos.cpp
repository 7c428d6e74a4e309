#include "plataforma/carpeta_datos.h"

#include "comun/archivos.h"
#include "plataforma/maquina.h"
#include "plataforma/reinicio.h"

#include <algorithm>
#include <array>
#include <system_error>

namespace tendora {

namespace {

std::filesystem::path folder_in_environment(const char* variable)
{
    return environment_variable(variable).value_or("");
}

std::filesystem::path users_own_data_dir()
{
    const std::filesystem::path chosen = folder_in_environment("APPDATA");
    return (chosen.empty() ? user_data_home() : chosen) / "Tendora";
}

/// Whether a shop, or the decision what this computer is, lies there.
bool holds_shop_data(const std::filesystem::path& folder)
{
    return std::ranges::any_of(std::array{store_file, till_marker, connection_file}, [&](const char* name) {
        std::error_code unreadable; // what may not be looked at may be there
        return std::filesystem::exists(folder / name, unreadable) || unreadable;
    });
}

} // namespace

std::filesystem::path home_folder()
{
    const std::filesystem::path home = folder_in_environment("HOME");
    return home.is_absolute() ? home : ".";
}

std::filesystem::path user_data_home()
{
    const std::filesystem::path named = folder_in_environment("XDG_DATA_HOME");
    return named.is_absolute() ? named : home_folder() / ".local" / "share";
}

std::filesystem::path user_config_home()
{
    const std::filesystem::path named = folder_in_environment("XDG_CONFIG_HOME");
    return named.is_absolute() ? named : home_folder() / ".config";
}

std::filesystem::path choose_data_dir(const std::filesystem::path& beside_program,
                                      const std::filesystem::path& users_own)
{
    if (!beside_program.empty()) {
        // A full disk must not make the shop vanish: where it lives, it is found, writable or not.
        if (holds_shop_data(beside_program))
            return beside_program;
        if (create_folders(beside_program) && is_writable_folder(beside_program))
            return beside_program;
    }
    (void)create_folders(users_own); // the store says what is wrong when it cannot be opened
    return users_own;
}

std::filesystem::path resolve_data_dir()
{
    const auto program = program_path();
    if (program && program->parent_path().filename() == updates_folder)
        return program->parent_path().parent_path();
    return choose_data_dir(program ? program->parent_path() / "datos" : "", users_own_data_dir());
}

} // namespace tendora
