/*
 * Finds the running program's file through /proc and replaces the process image with execv, which
 * keeps the process id.
 */
#include "plataforma/reinicio.h"

#include "comun/tarea.h"

#include <cerrno>
#include <string>
#include <string_view>
#include <system_error>
#include <unistd.h>

namespace tendora {

std::optional<std::filesystem::path> program_path()
{
    constexpr std::string_view replaced = " (deleted)"; // so the system marks a file that an update took away
    std::error_code error;
    std::string path = std::filesystem::read_symlink("/proc/self/exe", error).string();
    if (error || path.empty())
        return std::nullopt;
    // A file whose real name ends so still exists and keeps its name.
    if (path.ends_with(replaced) && !std::filesystem::exists(path, error))
        path.resize(path.size() - replaced.size());
    return path;
}

AppError replace_program(const std::filesystem::path& program, std::string_view argument)
{
    std::string name = program.string();
    std::string first(argument);
    char* arguments[] = {name.data(), first.empty() ? nullptr : first.data(), nullptr};
    ::execv(name.c_str(), arguments);
    // execv returns only on failure, so errno holds the reason.
    return file_error(errno).error();
}

AppError restart_program()
{
    const auto path = program_path();
    if (!path)
        return file_error(ENOENT).error();
    // The exec ends all other threads at once, so tasks must be finished before it.
    wait_for_tasks();
    return replace_program(*path);
}

} // namespace tendora
