/// Who is logged in from a phone, and who has guessed too often. In memory only; any thread may call.
#pragma once

#include "web/base/reloj.h"

#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace tendora::web {

class AuthState {
public:
    AuthState(std::int64_t idle_minutes, Clock clock);

    /// Gives the token. The PIN counts as just typed. `pin_hash` is the till's: the session ends when it changes.
    std::string create_session(std::int64_t user, std::string pin_hash);
    /// The session's user; a session that has been idle for too long is gone.
    std::optional<std::int64_t> lookup_session(std::string_view token, bool refresh);
    void delete_session(std::string_view token);
    void end_all_sessions();                               ///< the users are others now, as after a restore
    std::vector<std::int64_t> list_active_session_users(); ///< sorted, each once

    bool goes_with_pin(std::string_view token, std::string_view pin_hash);
    void keep_with_pin(std::string_view token, std::string pin_hash); ///< the session itself has changed it
    /// Ends every session but those that go with the PIN of their user, who may be missing.
    void end_sessions_of_old_pins(const std::map<std::int64_t, std::string>& pin_hashes);

    /// Held while a phone changes a PIN, until its own session is told. Whoever would end a session for an old PIN
    /// holds it too.
    std::mutex changing_pin;

    void mark_nip_verified(std::string_view token);
    /// Whether the PIN was typed within 300 s; with `slide`, those start again.
    bool nip_is_recent(std::string_view token, bool slide);

    // `key` is a name through `normalize_login_name`. Five failures lock it at that address for 5 minutes, twenty
    // lock the address for 15. Addresses count as `counted_address` has them.
    std::optional<std::chrono::seconds> login_lock_remaining(std::string_view key, std::string_view address);
    /// The lock that this failure starts.
    std::optional<std::chrono::seconds> record_failed_login(std::string_view key, std::string_view address);
    void clear_failed_logins(std::string_view key, std::string_view address); ///< the address keeps its count

    /// Drops idle sessions, and failures that are an hour old.
    void forget_the_old();

private:
    struct Session {
        std::int64_t user;
        std::string pin_hash;
        Instant last_use;
        Instant nip_typed;
    };

    struct Failures {
        int count = 0;
        Instant last;
        std::optional<Instant> locked_until;

        bool add(Instant now, int most, std::chrono::seconds lock); ///< whether that starts the lock
    };
    using FailureTable = std::unordered_map<std::string, Failures>;

    static Failures& find_or_add(FailureTable& table, const std::string& entry, Instant now);

    Session* find_session(std::string_view token); ///< under the lock

    const std::chrono::minutes m_idle;
    const Clock m_clock;
    std::mutex m_mutex;
    std::unordered_map<std::string, Session> m_sessions; ///< by the token's digest: no search compares a secret
    FailureTable m_by_name;
    FailureTable m_by_address;
};

/// One home has all the IPv6 addresses with the same first 64 bits, so they count as one; an IPv4 address in IPv6's
/// spelling counts as itself.
std::string counted_address(std::string_view address);

std::string normalize_login_name(std::string_view name); ///< its search form, trimmed, with single blanks

bool check_nip_hash(std::string_view stored_hash, std::string_view nip);

/// Checked in place of a user's when the name is nobody's, so that the time taken tells nothing.
const std::string& dummy_nip_hash();

} // namespace tendora::web
