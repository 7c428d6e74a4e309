/// Notices what other connections commit to the store, so that a window at rest can show it.
#pragma once

#include <filesystem>
#include <functional>
#include <thread>

namespace tendora {

/// Calls `changed` from another thread, a blink after a commit to that file, for as long as the result is kept.
[[nodiscard]] std::jthread watch_store(const std::filesystem::path& file, std::function<void()> changed);

} // namespace tendora
