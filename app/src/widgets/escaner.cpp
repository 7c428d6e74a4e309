#include "widgets/escaner.h"

namespace tendora {

bool Burst::note(std::string_view typed, double now)
{
    constexpr double pause = .1; // seconds
    const bool is_new = m_typed.empty() || now - m_last > pause;
    if (is_new) {
        m_typed.clear();
        m_began = now;
    }
    m_typed += typed;
    m_last = now;
    return is_new;
}

void Burst::follow(std::string_view before, std::string_view after, double now)
{
    if (before.starts_with(after)) // at most something was deleted
        return;
    const bool goes_on = after.starts_with(before); // else it has replaced what was selected
    if (note(after.substr(goes_on ? before.size() : 0), now))
        m_before = goes_on ? before : "";
}

std::string_view Burst::scanned(double now) const
{
    constexpr double slowest_character = .04;
    constexpr std::size_t fewest_characters = 3; // two can be one stroke of two fingers
    const bool is_fast = now - m_began <= slowest_character * static_cast<double>(m_typed.size());
    return is_fast && m_typed.size() >= fewest_characters ? std::string_view(m_typed) : "";
}

} // namespace tendora
