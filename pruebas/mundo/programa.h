/// For tests of what two programs do to each other.
#pragma once

#include <functional>
#include <sys/wait.h>
#include <unistd.h>

namespace tendora {

/// Another program, in which `work` runs. It ends with 0 when that gives true.
inline pid_t start_program(const std::function<bool()>& work)
{
    const pid_t program = fork();
    if (program == 0)
        _exit(work() ? 0 : 1);
    return program;
}

inline bool ended_well(pid_t program)
{
    int status = 0;
    return waitpid(program, &status, 0) == program && WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

} // namespace tendora
