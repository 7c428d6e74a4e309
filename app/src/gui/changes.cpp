/*
 * Finds which parts of a picture must be painted again. The picture is divided into squares, and
 * the triangles that the toolkit wants painted are mixed into a sum for the squares under their
 * bounding boxes. since_last() compares the sums with those of the previous call, joins squares
 * that differ into rectangles and keeps the new sums for the next call.
 */
#include "gui/changes.h"

#include <imgui.h>

#include <bit>
#include <utility>

namespace tendora {

namespace {

constexpr int side = 32;    // of a square, in pixels
constexpr float apart = 64; // parts closer than that are painted faster as one

std::uint64_t add(std::uint64_t sum, std::uint64_t word)
{
    // The product carries a difference only to higher bits; the shift brings it down again. Order
    // matters, so triangles that change places in the stack change the sum.
    sum = (sum ^ word) * 1099511628211u;
    return sum ^ sum >> 29;
}

std::uint64_t add(std::uint64_t sum, ImVec2 point)
{
    return add(sum, std::bit_cast<std::uint64_t>(point));
}

/// The squares of a picture, in rows from the top.
struct Squares {
    Rect screen;
    // One more than the whole squares, as a triangle may touch the edge: at a width of 1024, x =
    // 1024 falls into column 32, the 33rd. `screen` must stay declared before these.
    int columns = static_cast<int>(screen.max.x) / side + 1;
    int rows = static_cast<int>(screen.max.y) / side + 1;
    std::vector<std::uint64_t> sums = std::vector<std::uint64_t>(static_cast<std::size_t>(columns * rows), 1);

    std::size_t index(int column, int row) const { return static_cast<std::size_t>(row * columns + column); }

    Rect place(int column, int row) const
    {
        const Vec corner{static_cast<float>(column * side), static_cast<float>(row * side)};
        return screen.common(Rect::at(corner, {side, side}));
    }

    // `covered` must lie within the screen, or the index leaves `sums`. Both ends count: x from 30
    // to 70 means columns 0 to 2.
    void add_triangle(std::uint64_t triangle, Rect covered)
    {
        const int right = static_cast<int>(covered.max.x) / side;
        const int bottom = static_cast<int>(covered.max.y) / side;
        for (int row = static_cast<int>(covered.min.y) / side; row <= bottom; ++row)
            for (int column = static_cast<int>(covered.min.x) / side; column <= right; ++column)
                sums[index(column, row)] = add(sums[index(column, row)], triangle);
    }
};

void add_command(Squares& squares, const ImDrawList& list, const ImDrawCmd& command)
{
    const ImVec4& cut = command.ClipRect;
    // The same triangle looks different when it is cut differently, so the clip is summed too.
    const std::uint64_t how = add(add(1, ImVec2(cut.x, cut.y)), ImVec2(cut.z, cut.w));
    const Rect clip = squares.screen.common({{cut.x, cut.y}, {cut.z, cut.w}});
    const ImDrawIdx* const corners = list.IdxBuffer.Data + command.IdxOffset;
    const ImDrawVert* const vertices = list.VtxBuffer.Data + command.VtxOffset;
    for (unsigned i = 0; i < command.ElemCount; i += 3) {
        std::uint64_t triangle = how;
        Rect box = Rect::at({vertices[corners[i]].pos.x, vertices[corners[i]].pos.y}, {});
        for (unsigned corner = i; corner < i + 3; ++corner) {
            const ImDrawVert& vertex = vertices[corners[corner]];
            // Positions are summed, not indices: a triangle that only moved within the buffers is
            // unchanged.
            triangle = add(add(add(triangle, vertex.pos), vertex.uv), vertex.col);
            box = box.united(Rect::at({vertex.pos.x, vertex.pos.y}, {}));
        }
        if (box.overlaps(clip))
            squares.add_triangle(triangle, box.common(clip));
    }
}

/// Keeps the parts apart.
void add_part(std::vector<Rect>& parts, Rect part)
{
    for (auto other = parts.begin(); other != parts.end();)
        if (other->expanded(apart).overlaps(part)) {
            part = part.united(*other);
            parts.erase(other);
            // The grown part may now reach some that were already passed, so the search begins
            // anew.
            other = parts.begin();
        } else {
            ++other;
        }
    parts.push_back(part);
}

} // namespace

std::vector<Rect> Changes::since_last(const ImDrawData& picture)
{
    const Vec size{picture.DisplaySize.x, picture.DisplaySize.y};
    Squares squares{.screen = {{0, 0}, size}};
    for (int i = 0; i < picture.CmdListsCount; ++i)
        for (const ImDrawCmd& command : picture.CmdLists[i]->CmdBuffer)
            add_command(squares, *picture.CmdLists[i], command);
    std::vector<Rect> parts;
    // Only equal sizes give equal rows and columns, which the comparison by index needs.
    if (size != m_size || m_squares.empty())
        parts.push_back(squares.screen);
    else
        for (int row = 0; row < squares.rows; ++row)
            for (int column = 0; column < squares.columns; ++column)
                if (const std::size_t i = squares.index(column, row); squares.sums[i] != m_squares[i])
                    add_part(parts, squares.place(column, row));
    m_size = size;
    m_squares = std::move(squares.sums);
    return parts;
}

} // namespace tendora
