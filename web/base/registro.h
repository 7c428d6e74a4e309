/// The web part's log: a file a day. Writing never fails for the writer, and one entry is always one line.
#pragma once

#include <fmt/core.h>

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace tendora::web {

enum class LogLevel { Info, Warning, Error };

/// From now on entries go to `registros` in the web folder; files older than `days_kept` are removed.
void init_web_logging(const std::filesystem::path& web_folder, std::optional<std::int64_t> days_kept);

/// Control characters are left out. Never give it a PIN, a token or a key.
void write_log(LogLevel level, std::string_view text, std::string_view target = "tendora_web");

template <class... Args>
void log_info(fmt::format_string<Args...> text, Args&&... args)
{
    write_log(LogLevel::Info, fmt::format(text, std::forward<Args>(args)...));
}

/// For what any stranger can cause as often as she likes: a wrong name, a wrong PIN. A day has room for 1 MiB of
/// these.
template <class... Args>
void log_failed_attempt(fmt::format_string<Args...> text, Args&&... args)
{
    write_log(LogLevel::Warning, fmt::format(text, std::forward<Args>(args)...));
}

template <class... Args>
void log_error(fmt::format_string<Args...> text, Args&&... args)
{
    write_log(LogLevel::Error, fmt::format(text, std::forward<Args>(args)...));
}

/// Takes the entries' texts in place of the files, until the next call with nothing.
void set_log_for_tests(std::function<void(std::string text)> take);

} // namespace tendora::web
