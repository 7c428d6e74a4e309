/*
 * Groups typed characters into bursts and tells by their speed whether a scanner sent them.
 */
#include "widgets/escaner.h"

namespace tendora {

bool Burst::note(std::string_view typed, double now, std::string_view before)
{
    if (typed.empty())
        return false;
    constexpr double pause = .1; // seconds
    // Measured from the last character, so a long burst goes on as long as no single pause exceeds
    // .1 seconds.
    const bool is_new = m_typed.empty() || now - m_last > pause;
    if (is_new) {
        m_typed.clear();
        m_before = before;
        m_began = now;
    }
    m_typed += typed;
    m_last = now;
    return is_new;
}

std::string_view Burst::scanned(double now) const
{
    constexpr double slowest_character = .04;
    constexpr std::size_t fewest_characters = 3; // two can be one stroke of two fingers
    // 13 characters have .52 seconds, counted up to now, so a burst stops passing for scanned as
    // time goes by.
    const bool is_fast = now - m_began <= slowest_character * static_cast<double>(m_typed.size());
    return is_fast && m_typed.size() >= fewest_characters ? std::string_view(m_typed) : "";
}

} // namespace tendora
