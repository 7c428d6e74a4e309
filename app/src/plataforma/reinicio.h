/// The running program as a file, and starting it again.
#pragma once

#include "comun/error.h"

#include <filesystem>
#include <optional>
#include <string_view>

namespace tendora {

/// Where the program lies. After an update it is the new file of that name.
std::optional<std::filesystem::path> program_path();

/// Puts that program in this one's place, with one argument or none. Comes back only when that failed.
AppError replace_program(const std::filesystem::path& program, std::string_view argument = "");

/// Puts a fresh start of the program in this one's place, without arguments, once the tasks that are waited for are
/// done. Comes back only when that failed.
AppError restart_program();

} // namespace tendora
