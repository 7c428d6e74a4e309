#include "plataforma/navegador.h"

#include <cerrno>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace tendora {

namespace {

std::function<void(const std::string&)> pretended_browser;

/// The browser may outlive the till: it gets a session of its own, and none of the till's files and sockets.
void run_opener(std::string address)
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
    if (started)
        std::thread([child] {
            while (::waitpid(child, nullptr, 0) < 0 && errno == EINTR) {
            }
        }).detach();
}

} // namespace

void open_in_browser(const std::string& address)
{
    if (pretended_browser)
        pretended_browser(address);
    else
        run_opener(address);
}

void set_browser_for_tests(std::function<void(const std::string&)> stand_in)
{
    pretended_browser = std::move(stand_in);
}

} // namespace tendora
