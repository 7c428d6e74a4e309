/// What differs from one picture to the next. Software OpenGL, which an old till has, pays for every point painted.
#pragma once

#include "gui/geometry.h"

#include <cstdint>
#include <vector>

struct ImDrawData;

namespace tendora {

class Changes {
public:
    /// The parts outside of which this picture equals the one that was given before, in pixels. They lie apart.
    std::vector<Rect> since_last(const ImDrawData& picture);
    /// The next picture differs everywhere.
    void forget() { m_squares.clear(); }

private:
    Vec m_size;
    std::vector<std::uint64_t> m_squares; ///< of the last picture: for each, a sum of all that is painted there
};

} // namespace tendora
