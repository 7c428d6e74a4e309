/// Points and rectangles, in points of the screen: x to the right, y downward.
#pragma once

#include <algorithm>

namespace tendora {

struct Vec {
    float x = 0;
    float y = 0;

    // Exact, with no tolerance for rounding.
    bool operator==(const Vec&) const = default;
    constexpr Vec operator+(Vec o) const { return {x + o.x, y + o.y}; }
    constexpr Vec operator-(Vec o) const { return {x - o.x, y - o.y}; }
    constexpr Vec operator*(float k) const { return {x * k, y * k}; }
    constexpr Vec operator/(float k) const { return {x / k, y / k}; }
};

struct Rect {
    Vec min;
    Vec max;

    bool operator==(const Rect&) const = default;

    static constexpr Rect at(Vec corner, Vec size) { return {corner, corner + size}; }
    static constexpr Rect around(Vec center, Vec size) { return {center - size / 2, center + size / 2}; }

    constexpr float width() const { return max.x - min.x; }
    constexpr float height() const { return max.y - min.y; }
    constexpr Vec size() const { return max - min; }
    constexpr Vec center() const { return (min + max) / 2; }

    // The left and top edges belong to it, the right and bottom ones do not, so a point where two
    // rectangles adjoin lies in one of them only: of x 0 to 10 and x 10 to 20, the second has x =
    // 10.
    constexpr bool contains(Vec p) const { return p.x >= min.x && p.x < max.x && p.y >= min.y && p.y < max.y; }
    constexpr bool overlaps(const Rect& o) const
    {
        // Strict, so rectangles that merely touch at an edge do not overlap.
        return min.x < o.max.x && o.min.x < max.x && min.y < o.max.y && o.min.y < max.y;
    }
    // A negative amount shrinks it; beyond half the width, min passes max.
    constexpr Rect expanded(float by) const { return {min - Vec{by, by}, max + Vec{by, by}}; }
    constexpr Rect moved(Vec by) const { return {min + by, max + by}; }
    constexpr Rect united(const Rect& o) const
    {
        return {{std::min(min.x, o.min.x), std::min(min.y, o.min.y)},
                {std::max(max.x, o.max.x), std::max(max.y, o.max.y)}};
    }
    // Without an overlap the result is inside out: x 0 to 10 and x 20 to 30 give 20 to 10, a width
    // of -10.
    constexpr Rect common(const Rect& o) const
    {
        return {{std::max(min.x, o.min.x), std::max(min.y, o.min.y)},
                {std::min(max.x, o.max.x), std::min(max.y, o.max.y)}};
    }
};

} // namespace tendora
