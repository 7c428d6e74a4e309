#include "widgets/escaner.h"

#include <algorithm>
#include <ranges>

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
    const auto kept = static_cast<std::size_t>(std::ranges::mismatch(before, after).in1 - before.begin());
    const std::string_view rest = before.substr(kept);
    std::string_view typed = after.substr(kept);
    const auto [end, typed_end] = std::ranges::mismatch(rest | std::views::reverse, typed | std::views::reverse);
    typed.remove_suffix(static_cast<std::size_t>(typed_end - typed.rbegin()));
    if (typed.empty()) // at most something was deleted
        return;
    if (note(typed, now))
        m_before = typed == after ? "" : before; // else it has replaced what was selected
}

std::string_view Burst::scanned(double now) const
{
    constexpr double slowest_character = .04;
    constexpr std::size_t fewest_characters = 3; // two can be one stroke of two fingers
    const bool is_fast = now - m_began <= slowest_character * static_cast<double>(m_typed.size());
    return is_fast && m_typed.size() >= fewest_characters ? std::string_view(m_typed) : "";
}

} // namespace tendora
