/// The second computer's calls to the till. Each blocks until the answer is there, a minute at most; any thread may
/// make one. The cookie, the access key and the NIP go to the configured host and nowhere else.
#pragma once

#include "remoto/conexion.h"

#include <chrono>
#include <cstdint>
#include <expected>
#include <stop_token>
#include <string>
#include <string_view>

namespace tendora {

struct RemoteError {
    enum class Kind {
        NeedPin,      ///< the till wants the NIP typed again
        SessionEnded, ///< the till no longer knows this session, or its user is no administrator
        Refused,      ///< by the till: nothing was changed
        Failed,       ///< it has not reached the till, or the till had no time for it
        Unanswered,   ///< the till may have had it, and done what it asks for
    };

    Kind kind = Kind::Failed;
    std::string text; ///< a whole sentence; empty for `NeedPin`

    bool operator==(const RemoteError&) const = default;
};

template <class T>
using RemoteResult = std::expected<T, RemoteError>;

std::string remote_error_text(const RemoteError& error); ///< what the user reads

struct Mirror {
    std::string bytes;        ///< for `open_received_copy`
    std::int64_t user_id = 0; ///< who asked for it; 0 when the till did not say
};

/// Gives the session's cookie.
RemoteResult<std::string> remote_login(const RemoteConfig& config, std::string_view name, std::string_view pin);
RemoteResult<void> post_pin(const RemoteConfig& config, std::string_view cookie, std::string_view pin);

/// However often a list is sent under one key, the till stores it once. `most_time` is for the whole answer.
RemoteResult<void> post_changes(const RemoteConfig& config, std::string_view cookie, std::string change_list,
                                std::string_view key,
                                std::chrono::milliseconds most_time = std::chrono::seconds(60));

// `stop` ends these two within a second.
RemoteResult<Mirror> download_mirror(const RemoteConfig& config, std::string_view cookie,
                                     std::stop_token stop = {});
void post_logout(const RemoteConfig& config, std::string_view cookie, std::stop_token stop = {});

} // namespace tendora
