/*
 * Answers from the pretended machine while one is set, and otherwise from the process environment
 * and the kernel's mount table. The pretended one replaces the real machine whole: a variable it
 * lacks is absent, not looked up outside. It is a plain global without a lock, so set it while no
 * other thread asks.
 */
#include "plataforma/maquina.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <mntent.h>
#include <string_view>

namespace tendora {
namespace {

std::optional<PretendedMachine> pretended;

/// Where desktops mount what is plugged in.
bool is_removable(std::string_view mount_point)
{
    return mount_point.starts_with("/media/") || mount_point.starts_with("/run/media/");
}

} // namespace

std::optional<std::string> environment_variable(const std::string& name)
{
    if (pretended) {
        const auto found = pretended->environment.find(name);
        return found == pretended->environment.end() ? std::nullopt : std::optional(found->second);
    }
    const char* value = std::getenv(name.c_str());
    return value ? std::optional<std::string>(value) : std::nullopt;
}

std::vector<std::filesystem::path> list_removable_drives()
{
    if (pretended)
        return pretended->drives;
    std::vector<std::filesystem::path> drives;
    std::FILE* mounts = ::setmntent("/proc/self/mounts", "re");
    if (!mounts)
        return drives;
    mntent mount{};
    // The strings of `mount` point into this buffer and are overwritten by the next entry, so each
    // path is copied out at once.
    std::array<char, 8192> line{};
    while (::getmntent_r(mounts, &mount, line.data(), line.size()))
        if (is_removable(mount.mnt_dir))
            drives.emplace_back(mount.mnt_dir);
    ::endmntent(mounts);
    std::ranges::sort(drives);
    return drives;
}

void set_machine_for_tests(std::optional<PretendedMachine> machine)
{
    pretended = std::move(machine);
}

} // namespace tendora
