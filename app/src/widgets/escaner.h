/// Tells a scanner from a hand: it types a whole code faster than anybody could.
#pragma once

#include <string>
#include <string_view>

namespace tendora {

class Burst {
public:
    /// `before`: what the field held. Returns whether it begins another one.
    bool note(std::string_view typed, double now, std::string_view before = {});

    /// What a scanner has typed just now, before its Enter; empty when it was a hand.
    std::string_view scanned(double now) const;

    /// What the field held when the burst began.
    const std::string& before() const { return m_before; }

private:
    std::string m_typed;
    std::string m_before;
    double m_began = 0;
    double m_last = 0;
};

/// So many digits are nobody's price and no count: they can only be a code.
inline constexpr std::size_t shortest_sure_code = 8;

} // namespace tendora
