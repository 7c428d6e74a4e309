/*
 * Lets one Claim at a time work under a key and keeps the last 50 answers, so that whoever waited
 * for the key can look for an answer before doing the work again.
 */
#include "web/base/cobros.h"

namespace tendora::web {
namespace {

constexpr std::size_t most_kept = 50;

} // namespace

ChargeAnswers::Claim::Claim(ChargeAnswers& answers, std::string key) : m_answers(answers), m_key(std::move(key))
{
    std::unique_lock lock(m_answers.m_mutex);
    // The insert in the condition is itself what takes the key; it fails while another Claim holds
    // it.
    m_answers.m_released.wait(lock, [this] { return m_key.empty() || m_answers.m_claimed.insert(m_key).second; });
}

ChargeAnswers::Claim::~Claim()
{
    const std::lock_guard lock(m_answers.m_mutex);
    m_answers.m_claimed.erase(m_key);
    // Waiters may want different keys, so all are woken and each tries its own.
    m_answers.m_released.notify_all();
}

std::optional<std::string> ChargeAnswers::Claim::earlier_answer() const
{
    const std::lock_guard lock(m_answers.m_mutex);
    for (const auto& [key, answer] : m_answers.m_kept)
        if (key == m_key)
            return answer;
    return std::nullopt;
}

void ChargeAnswers::Claim::keep(std::string answer)
{
    if (m_key.empty())
        return;
    const std::lock_guard lock(m_answers.m_mutex);
    m_answers.m_kept.emplace_back(m_key, std::move(answer));
    if (m_answers.m_kept.size() > most_kept)
        m_answers.m_kept.pop_front();
}

} // namespace tendora::web
