#include "plataforma/navegador.h"

#include <cerrno>
#include <chrono>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace tendora {

namespace {

using namespace std::chrono_literals;

std::function<bool(const std::string&)> pretended_browser;

/// Some openers stay until the browser is closed: one that is still there after a while has found it.
bool has_opened(pid_t opener)
{
    int status = 0;
    for (auto left = 3000ms; left > 0ms; left -= 20ms) {
        if (const pid_t ended = ::waitpid(opener, &status, WNOHANG); ended != 0)
            return ended == opener && WIFEXITED(status) && WEXITSTATUS(status) == 0;
        std::this_thread::sleep_for(20ms);
    }
    std::thread([opener] {
        while (::waitpid(opener, nullptr, 0) < 0 && errno == EINTR) {
        }
    }).detach();
    return true;
}

/// The browser may outlive the till: it gets a session of its own, and none of the till's files and sockets.
bool run_opener(std::string address)
{
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);

    char opener[] = "xdg-open";
    char* arguments[] = {opener, address.data(), nullptr};
    pid_t child = 0;
    const bool started = ::posix_spawnp(&child, opener, &files, &attributes, arguments, environ) == 0;
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return started && has_opened(child);
}

} // namespace

Task<bool> open_in_browser(const std::string& address, std::function<void()> wake)
{
    if (pretended_browser)
        return Task<bool>::finished(pretended_browser(address));
    return Task<bool>::start([address] { return run_opener(address); }, std::move(wake))
        .value_or(Task<bool>::finished(false));
}

void set_browser_for_tests(std::function<bool(const std::string&)> stand_in)
{
    pretended_browser = std::move(stand_in);
}

} // namespace tendora
