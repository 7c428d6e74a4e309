/// The clock of sessions, locks and permission requests. It is passed in, so that tests need not wait.
#pragma once

#include <chrono>
#include <functional>

namespace tendora::web {

using Instant = std::chrono::steady_clock::time_point;
using Clock = std::function<Instant()>;

inline Instant monotonic_now()
{
    return std::chrono::steady_clock::now();
}

} // namespace tendora::web
