/// Chance that falls the same way in every run and with every library.
#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>

namespace tendora {

class Dice {
public:
    explicit Dice(std::uint64_t seed) : m_state(seed) {}

    /// 0 … count − 1
    std::int64_t below(std::int64_t count)
    {
        return static_cast<std::int64_t>(next() % static_cast<std::uint64_t>(count));
    }
    bool chance(int percent) { return below(100) < percent; }

    template <class List>
    auto& pick(List& list)
    {
        return list[static_cast<std::size_t>(below(std::ssize(list)))];
    }

private:
    std::uint64_t next() // splitmix64
    {
        std::uint64_t mixed = m_state += 0x9e3779b97f4a7c15;
        mixed = (mixed ^ (mixed >> 30)) * 0xbf58476d1ce4e5b9;
        mixed = (mixed ^ (mixed >> 27)) * 0x94d049bb133111eb;
        return mixed ^ (mixed >> 31);
    }

    std::uint64_t m_state;
};

} // namespace tendora
