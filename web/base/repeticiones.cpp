/*
 * Gives each key to one Claim at a time and remembers up to 1000 answers, 1 MiB in all, so that a
 * repeated change can be answered through earlier and not made again.
 */
#include "web/base/repeticiones.h"

#include "comun/nip.h"

#include <algorithm>

namespace tendora::web {
namespace {

constexpr std::size_t most_kept = 1000;
constexpr std::size_t most_bytes = 1 << 20;

} // namespace

RememberedAnswers::Claim::Claim(RememberedAnswers& answers, std::string_view key)
    : m_answers(answers), m_key(key.empty() ? "" : sha256_hex(key)) // a phone may send one of any length
{
    std::unique_lock lock(m_answers.m_mutex);
    m_answers.m_released.wait(lock, [this] { return m_key.empty() || m_answers.m_claimed.insert(m_key).second; });
    // Notes which store the change is made in. If forget_all runs before remember, the numbers
    // differ and nothing is kept.
    m_store = m_answers.m_store;
}

RememberedAnswers::Claim::~Claim()
{
    const std::lock_guard lock(m_answers.m_mutex);
    m_answers.m_claimed.erase(m_key);
    m_answers.m_released.notify_all();
}

std::optional<RememberedAnswers::Remembered> RememberedAnswers::Claim::earlier() const
{
    const std::lock_guard lock(m_answers.m_mutex);
    const auto found = std::ranges::find(m_answers.m_kept, m_key, &Kept::key);
    return found == m_answers.m_kept.end() ? std::nullopt : std::optional(found->change);
}

void RememberedAnswers::Claim::remember(Remembered change)
{
    const std::lock_guard lock(m_answers.m_mutex);
    if (m_key.empty() || m_store != m_answers.m_store)
        return;
    std::deque<Kept>& kept = m_answers.m_kept;
    m_answers.m_bytes += change.answer.size();
    kept.push_back({m_key, std::move(change)});
    // The oldest go first. An answer larger than 1 MiB pushes out all the others and then itself,
    // which leaves 0 bytes and ends the loop.
    while (kept.size() > most_kept || m_answers.m_bytes > most_bytes) {
        m_answers.m_bytes -= kept.front().change.answer.size();
        kept.pop_front();
    }
}

// Claimed keys stay claimed, so a change in progress still keeps its repeat waiting.
void RememberedAnswers::forget_all()
{
    const std::lock_guard lock(m_mutex);
    m_kept.clear();
    m_bytes = 0;
    ++m_store;
}

} // namespace tendora::web
