/*
 * Keeps sessions and failed logins in memory, under one mutex and timed by the clock handed in. A
 * session is found by the digest of its token, so the token itself is not stored; it ends when
 * idle, when deleted, or when its PIN hash is no longer the user's. Failed logins are counted by
 * name with address and by address alone. The methods only report a lock; refusing the login is
 * the caller's part.
 */
#include "web/base/sesiones.h"

#include "comun/nip.h"
#include "comun/texto.h"

#include <fmt/format.h>

#include <algorithm>
#include <arpa/inet.h>
#include <array>
#include <cerrno>
#include <set>
#include <system_error>
#include <tuple>
#include <unistd.h>

namespace tendora::web {
namespace {

using namespace std::chrono_literals;

constexpr auto nip_window = 300s;
constexpr int most_by_name = 5;
constexpr auto name_lock = 300s;
constexpr int most_by_address = 20;
constexpr auto address_lock = 900s;
constexpr std::size_t most_counted = 4096; ///< in each table

/// A digest, as the typed name may be of any length.
std::string name_entry(std::string_view key, std::string_view address)
{
    return sha256_hex(key).append(counted_address(address));
}

} // namespace

AuthState::AuthState(std::int64_t idle_minutes, Clock clock)
    : m_idle(std::max<std::int64_t>(idle_minutes, 1)), m_clock(std::move(clock))
{
}

std::string AuthState::create_session(std::int64_t user, std::string pin_hash)
{
    std::array<unsigned char, 32> bytes;
    if (getentropy(bytes.data(), bytes.size()) != 0) // as fatal to a request as running out of memory
        throw std::system_error(errno, std::generic_category());
    std::string token = fmt::format("{:02x}", fmt::join(bytes, ""));

    const std::lock_guard lock(m_mutex);
    const Instant now = m_clock();
    // Both times start now, so for 300 seconds a new session also counts as one whose PIN was just
    // typed.
    m_sessions[sha256_hex(token)] = {user, std::move(pin_hash), now, now};
    return token;
}

// Expects m_mutex to be held, and the pointer must not be used after it is released. An idle
// session is erased on the way; a live one is not refreshed, which is left to the caller.
AuthState::Session* AuthState::find_session(std::string_view token)
{
    const auto found = m_sessions.find(sha256_hex(token));
    if (found == m_sessions.end())
        return nullptr;
    if (m_clock() - found->second.last_use <= m_idle)
        return &found->second;
    m_sessions.erase(found);
    return nullptr;
}

std::optional<std::int64_t> AuthState::lookup_session(std::string_view token, bool refresh)
{
    const std::lock_guard lock(m_mutex);
    Session* session = find_session(token);
    if (!session)
        return std::nullopt;
    if (refresh)
        session->last_use = m_clock();
    return session->user;
}

void AuthState::delete_session(std::string_view token)
{
    const std::lock_guard lock(m_mutex);
    m_sessions.erase(sha256_hex(token));
}

void AuthState::end_all_sessions()
{
    const std::lock_guard lock(m_mutex);
    m_sessions.clear();
}

std::vector<std::int64_t> AuthState::list_active_session_users()
{
    const std::lock_guard lock(m_mutex);
    const Instant now = m_clock();
    std::set<std::int64_t> users;
    for (const auto& [digest, session] : m_sessions)
        if (now - session.last_use <= m_idle)
            users.insert(session.user);
    return {users.begin(), users.end()};
}

bool AuthState::goes_with_pin(std::string_view token, std::string_view pin_hash)
{
    const std::lock_guard lock(m_mutex);
    const Session* session = find_session(token);
    return session && session->pin_hash == pin_hash;
}

void AuthState::keep_with_pin(std::string_view token, std::string pin_hash)
{
    const std::lock_guard lock(m_mutex);
    if (Session* session = find_session(token))
        session->pin_hash = std::move(pin_hash);
}

void AuthState::end_sessions_of_old_pins(const std::map<std::int64_t, std::string>& pin_hashes)
{
    const std::lock_guard lock(m_mutex);
    // A user missing from the map loses her sessions just like one whose hash has changed.
    std::erase_if(m_sessions, [&](const auto& entry) {
        const auto current = pin_hashes.find(entry.second.user);
        return current == pin_hashes.end() || current->second != entry.second.pin_hash;
    });
}

void AuthState::mark_nip_verified(std::string_view token)
{
    const std::lock_guard lock(m_mutex);
    if (Session* session = find_session(token))
        session->nip_typed = m_clock();
}

// With slide, a successful check starts the 300 seconds anew; without it, they run on.
bool AuthState::nip_is_recent(std::string_view token, bool slide)
{
    const std::lock_guard lock(m_mutex);
    const Instant now = m_clock();
    Session* session = find_session(token);
    if (!session || now - session->nip_typed > nip_window)
        return false;
    if (slide)
        session->nip_typed = now;
    return true;
}

// Returns true on the failure that sets a lock. With most = 5, four failures return false, and the
// fifth locks and puts the count back to 0. Failures during the lock count up from there, and five
// more set a new lock. The first failure after a lock has ended starts from a blank entry.
bool AuthState::Failures::add(Instant now, int most, std::chrono::seconds lock)
{
    if (locked_until && *locked_until <= now)
        *this = {};
    last = now;
    if (++count < most)
        return false;
    count = 0;
    locked_until = now + lock;
    return true;
}

/// A full table drops its oldest entry; one with a running lock only when all have one.
AuthState::Failures& AuthState::find_or_add(FailureTable& table, const std::string& entry, Instant now)
{
    if (table.size() >= most_counted && !table.contains(entry))
        table.erase(std::ranges::min_element(table, {}, [now](const auto& known) {
            // False sorts before true, so entries without a running lock go first, and among them
            // the one whose last failure is oldest. An empty locked_until is less than any time
            // and so counts as not locked.
            return std::tuple(known.second.locked_until > now, known.second.last);
        }));
    return table[entry];
}

std::optional<std::chrono::seconds> AuthState::login_lock_remaining(std::string_view key, std::string_view address)
{
    const std::string name = name_entry(key, address);
    const std::lock_guard lock(m_mutex);
    const Instant now = m_clock();
    const auto end_of = [now](const auto& entries, const std::string& entry) {
        const auto found = entries.find(entry);
        return found == entries.end() ? now : found->second.locked_until.value_or(now);
    };
    const Instant end = std::max(end_of(m_by_name, name), end_of(m_by_address, counted_address(address)));
    if (end <= now)
        return std::nullopt;
    // With less than a second left this is 0 seconds, not nothing: the lock still runs, so a
    // caller must test for a value and not for more than zero.
    return std::chrono::floor<std::chrono::seconds>(end - now);
}

std::optional<std::chrono::seconds> AuthState::record_failed_login(std::string_view key, std::string_view address)
{
    const std::string name = name_entry(key, address);
    const std::lock_guard lock(m_mutex);
    const Instant now = m_clock();
    // Kept in a variable so that the address is counted also when the name locks. If both lock at
    // once, the longer 900 seconds are returned.
    const bool locks_name = find_or_add(m_by_name, name, now).add(now, most_by_name, name_lock);
    if (find_or_add(m_by_address, counted_address(address), now).add(now, most_by_address, address_lock))
        return address_lock;
    return locks_name ? std::optional(name_lock) : std::nullopt;
}

void AuthState::clear_failed_logins(std::string_view key, std::string_view address)
{
    const std::string name = name_entry(key, address);
    const std::lock_guard lock(m_mutex);
    // The address keeps its count: one good login does not wipe out the failures with other names
    // from there.
    m_by_name.erase(name);
}

void AuthState::forget_the_old()
{
    const std::lock_guard lock(m_mutex);
    const Instant now = m_clock();
    std::erase_if(m_sessions, [&](const auto& entry) { return now - entry.second.last_use > m_idle; });
    // An entry goes an hour after its last failure, and its lock began no later than that failure,
    // so even 900 seconds have run out by then.
    static_assert(address_lock < 1h, "a running lock would be forgotten");
    for (auto* entries : {&m_by_name, &m_by_address})
        std::erase_if(*entries, [&](const auto& entry) { return now - entry.second.last >= 1h; });
}

std::string counted_address(std::string_view address)
{
    const std::string text(address);
    in6_addr bytes{};
    // Plain IPv4 fails here and comes back unchanged, as does text that is no address. IPv4
    // wrapped in IPv6 gets its dotted form below, so both spellings share one count.
    if (inet_pton(AF_INET6, text.c_str(), &bytes) != 1)
        return text;
    char spelled[INET6_ADDRSTRLEN]{};
    if (IN6_IS_ADDR_V4MAPPED(&bytes))
        return inet_ntop(AF_INET, &bytes.s6_addr[12], spelled, sizeof spelled);
    // Only the first 64 bits count: a device can change the rest within its network, and would
    // otherwise get a fresh count each time.
    std::fill(bytes.s6_addr + 8, std::end(bytes.s6_addr), 0);
    return inet_ntop(AF_INET6, &bytes, spelled, sizeof spelled);
}

std::string normalize_login_name(std::string_view name)
{
    return to_search_form(join(split_words(name), " "));
}

bool check_nip_hash(std::string_view stored_hash, std::string_view nip)
{
    return match_pin(stored_hash, nip) != PinMatch::No;
}

const std::string& dummy_nip_hash()
{
    // Hashed on the first call only; other threads that arrive meanwhile wait until it is ready.
    static const std::string& hash = *new std::string(hash_pin("de nadie").value_or("")); // outlives the threads
    return hash;
}

} // namespace tendora::web
