#include "web/base/sesiones.h"

#include "comun/nip.h"
#include "comun/texto.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <set>
#include <system_error>
#include <unistd.h>

namespace tendora::web {
namespace {

using namespace std::chrono_literals;

constexpr auto nip_window = 300s;
constexpr int most_by_name = 5;
constexpr auto name_lock = 300s;
constexpr int most_by_address = 20;
constexpr auto address_lock = 900s;

/// A digest, as the typed name may be of any length.
std::string name_entry(std::string_view key, std::string_view address)
{
    return sha256_hex(key).append(address);
}

} // namespace

AuthState::AuthState(std::int64_t idle_minutes, Clock clock)
    : m_idle(std::max<std::int64_t>(idle_minutes, 1)), m_clock(std::move(clock))
{
}

std::string AuthState::create_session(std::int64_t user)
{
    std::array<unsigned char, 32> bytes;
    if (getentropy(bytes.data(), bytes.size()) != 0) // as fatal to a request as running out of memory
        throw std::system_error(errno, std::generic_category());
    std::string token = fmt::format("{:02x}", fmt::join(bytes, ""));

    const std::lock_guard lock(m_mutex);
    const Instant now = m_clock();
    m_sessions[sha256_hex(token)] = {user, now, now};
    return token;
}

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

void AuthState::mark_nip_verified(std::string_view token)
{
    const std::lock_guard lock(m_mutex);
    if (Session* session = find_session(token))
        session->nip_typed = m_clock();
}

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

std::optional<std::chrono::seconds> AuthState::login_lock_remaining(std::string_view key, std::string_view address)
{
    const std::string name = name_entry(key, address);
    const std::lock_guard lock(m_mutex);
    const Instant now = m_clock();
    const auto end_of = [now](const auto& entries, const std::string& entry) {
        const auto found = entries.find(entry);
        return found == entries.end() ? now : found->second.locked_until.value_or(now);
    };
    const Instant end = std::max(end_of(m_by_name, name), end_of(m_by_address, std::string(address)));
    if (end <= now)
        return std::nullopt;
    return std::chrono::floor<std::chrono::seconds>(end - now);
}

std::optional<std::chrono::seconds> AuthState::record_failed_login(std::string_view key, std::string_view address)
{
    const std::string name = name_entry(key, address);
    const std::lock_guard lock(m_mutex);
    const Instant now = m_clock();
    const bool locks_name = m_by_name[name].add(now, most_by_name, name_lock);
    if (m_by_address[std::string(address)].add(now, most_by_address, address_lock))
        return address_lock;
    return locks_name ? std::optional(name_lock) : std::nullopt;
}

void AuthState::clear_failed_logins(std::string_view key, std::string_view address)
{
    const std::string name = name_entry(key, address);
    const std::lock_guard lock(m_mutex);
    m_by_name.erase(name);
}

void AuthState::forget_the_old()
{
    const std::lock_guard lock(m_mutex);
    const Instant now = m_clock();
    std::erase_if(m_sessions, [&](const auto& entry) { return now - entry.second.last_use > m_idle; });
    static_assert(address_lock < 1h, "a running lock would be forgotten");
    for (auto* entries : {&m_by_name, &m_by_address})
        std::erase_if(*entries, [&](const auto& entry) { return now - entry.second.last >= 1h; });
}

std::string normalize_login_name(std::string_view name)
{
    return to_lower(join(split_words(name), " "));
}

bool check_nip_hash(std::string_view stored_hash, std::string_view nip)
{
    return match_pin(stored_hash, nip) != PinMatch::No;
}

const std::string& dummy_nip_hash()
{
    static const std::string& hash = *new std::string(hash_pin("de nadie").value_or("")); // outlives the threads
    return hash;
}

} // namespace tendora::web
