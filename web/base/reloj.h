/// The clock of sessions, locks and permission requests. It is passed in, so that tests need not wait.
#pragma once

#include <chrono>
#include <ctime>
#include <functional>

namespace tendora::web {

using Instant = std::chrono::steady_clock::time_point;
using Clock = std::function<Instant()>;

/// Nobody can set it back, and it goes on while the computer sleeps: a night's suspend ends the day's sessions.
inline Instant monotonic_now()
{
    timespec since_boot{};
    clock_gettime(CLOCK_BOOTTIME, &since_boot);
    return Instant(std::chrono::seconds(since_boot.tv_sec) + std::chrono::nanoseconds(since_boot.tv_nsec));
}

} // namespace tendora::web
