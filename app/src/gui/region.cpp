// Where things go: regions filled in one direction, and regions in regions.
#include "gui/region.h"

#include "gui/inside.h"

#include <cmath>

namespace tendora {

namespace {

constexpr float same = .5f; // smaller differences cannot be seen
constexpr WidgetId panel_salt = 0x9a7e1;

bool differ(float a, float b)
{
    return std::abs(a - b) > same;
}
bool differ(Vec a, Vec b)
{
    return differ(a.x, b.x) || differ(a.y, b.y);
}

// Multiplications and shifts spread neighbouring inputs over all bits, and the order of `a` and
// `b` matters. Unsigned overflow is intended. Forcing the last bit to 1 leaves 0 free for "no
// widget".
WidgetId mix(std::uint64_t a, std::uint64_t b)
{
    std::uint64_t h = (a + 0x9e3779b97f4a7c15) ^ (b * 0xbf58476d1ce4e5b9);
    h = (h ^ h >> 30) * 0xbf58476d1ce4e5b9;
    h = (h ^ h >> 27) * 0x94d049bb133111eb;
    return static_cast<WidgetId>(h ^ h >> 31) | 1; // never 0
}

// An item larger than its room begins at the start, so its beginning stays in place. With start
// 10, room 100 and size 40, `center` gives 40 and `end` gives 70.
float align(Area::Align how, float start, float room, float size)
{
    if (how == Area::start || size >= room)
        return start;
    return how == Area::center ? start + (room - size) / 2 : start + room - size;
}

// What a region measured in the previous pass, empty the first time. Callers keep the reference
// while nested regions add entries of their own, so `measured` must be a container whose elements
// stay where they are.
Measured& recall(Context& context, WidgetId id)
{
    Measured& known = context.inside().measured[id];
    known.pass = context.inside().passes;
    return known;
}

/// For regions that are filled from their end: Tab still goes from left to right and from top to bottom.
void draw_backward(Ui& ui, Draw draw)
{
    std::vector<Context::Inside::TabStop>& stops = ui.context.inside().tab_stops;
    const auto first = static_cast<std::ptrdiff_t>(stops.size());
    draw(ui);
    // Turns round just the stops that this drawing added: buttons drawn as c, b, a are visited as
    // a, b, c, and earlier stops keep their order.
    std::reverse(stops.begin() + first, stops.end());
}

} // namespace

// The used area begins as an empty rectangle at the upper left corner. Regions filled from another
// edge must have `m_next` and `m_used` set again after construction, as right_side and bottom_side
// do.
Ui::Ui(Context& in, WidgetId own_id, Rect room, Direction direction)
    : context(in), id(own_id), m_direction(direction), m_room(room), m_used{room.min, room.min},
      m_outline{room.min, room.min}, m_next(room.min), m_far_edge(room.max.x)
{
}

// Alignment, wrapping and the table are not handed down: a region inside a table cell is an
// ordinary one.
Ui Ui::inner(WidgetId inner_id, Rect room, Direction direction) const
{
    Ui ui(context, inner_id, room, direction);
    ui.enabled = enabled;
    ui.repeats = repeats;
    ui.gap = gap;
    return ui;
}

// --- Names: where the call stands in the source, and its ordinal among equal ones

WidgetId Ui::child(std::uint64_t salt)
{
    // Counts how often a name is asked for in this pass, so a button in a loop gets the ordinals
    // 0, 1, 2. Asking twice for one widget therefore gives two ids, and a widget keeps its id
    // between passes only if equal calls before it stay the same in number. A counter is reset
    // when it is first used in a new pass.
    Context::Inside& in = context.inside();
    const auto row = [&] { return m_table->row_key ? m_table->row_key : m_table->row; };
    const WidgetId name = mix(m_table ? mix(id, row()) : id, salt); // rows out of sight are not counted
    auto& [pass, count] = in.ordinals[std::uint64_t{id} << 32 | name];
    if (pass != in.passes) {
        pass = in.passes;
        count = 0;
    }
    return mix(name, static_cast<std::uint64_t>(count++));
}

WidgetId Ui::child(std::string_view salt)
{
    return child(std::hash<std::string_view>{}(salt));
}

WidgetId Ui::child(const std::source_location& at)
{
    // Hashes the address of the file name, not its letters, so ids are not meant to outlast a run.
    // Line and column fill separate halves, which tells two calls on one line apart.
    return child(mix(std::hash<const void*>{}(at.file_name()), std::uint64_t{at.line()} << 32 | at.column()));
}

// --- Room

Vec Ui::avail() const
{
    Vec room = m_room.max - m_next;
    if (m_direction == Direction::left)
        room.x = m_next.x - m_room.min.x;
    if (m_direction == Direction::up)
        room = {m_room.max.x - m_room.min.x, m_next.y - m_room.min.y};
    return {std::max(room.x, 0.f), std::max(room.y, 0.f)};
}

float Ui::widest_item() const
{
    // How wide an item could get at best, even if it had to move to a new line. In a region filled
    // leftward `m_far_edge` is the left limit; elsewhere it is the right edge before right_side
    // narrowed the room.
    if (m_may_grow > 0)
        return m_may_grow;
    if (m_direction == Direction::left)
        return m_room.max.x - m_far_edge;
    if (m_direction == Direction::cells)
        return m_room.width();
    return m_wraps ? m_far_edge - m_room.min.x : avail().x;
}

float Ui::fitting(float width) const
{
    if (width <= 0)
        return cell_width();
    // In a row that doesn't wrap, an item after the first keeps the width it asks for, even beyond
    // the room.
    const bool follows_others = m_direction == Direction::right && !m_wraps && !m_line_empty;
    return follows_others ? width : std::min(width, widest_item());
}

void Ui::space(float points)
{
    switch (m_direction) {
    case Direction::down:
        m_next.y += points;
        // `m_next` already lies one gap beyond the last item, and that gap is not part of the used
        // area. After an item ending at 100 with a gap of 8, space(20) moves `m_next` from 108 to
        // 128 and the used area ends at 120.
        m_used.max.y = std::max(m_used.max.y, m_next.y - gap.y);
        break;
    case Direction::up:
        m_next.y -= points;
        break;
    case Direction::left:
        m_next.x -= points;
        break;
    case Direction::right:
    case Direction::cells:
        m_next.x += points;
        break;
    }
}

void Ui::fill_width()
{
    m_used.max.x = std::max(m_used.max.x, m_room.max.x);
}

void Ui::fill_height(float height)
{
    m_used.max.y = std::max(m_used.max.y, m_used.min.y + height);
}

Rect Ui::take(Vec size)
{
    // Two steps, because region() places by the size of the previous pass and commits the size it
    // finds after drawing.
    const Rect rect = place(size);
    commit(rect);
    return rect;
}

Rect Ui::place(Vec size)
{
    // Finds the corner but takes no room yet; commit() has to follow. It may already start a new
    // line, so what is left must be asked for afterwards.
    Vec corner = m_next;
    switch (m_direction) {
    case Direction::down:
        corner.x = align(m_align, m_room.min.x, m_room.max.x - m_room.min.x, size.x);
        break;
    case Direction::up:
        corner.x = align(m_align, m_room.min.x, m_room.max.x - m_room.min.x, size.x);
        corner.y -= size.y;
        break;
    case Direction::right:
        // The first item of a line stays there however wide it is, else it would leave an empty
        // line behind. With an edge at 300, an item ending at 300.4 still fits.
        if (m_wraps && !m_line_empty && m_next.x + size.x > m_room.max.x + same)
            start_line();
        corner = {m_next.x, align(m_align, m_next.y, known_line(), size.y)};
        break;
    case Direction::left:
        if (!m_line_empty && m_next.x - size.x < m_far_edge - same)
            start_line();
        corner = {m_next.x - size.x, align(m_align, m_next.y, known_line(), size.y)};
        break;
    case Direction::cells:
        corner.y = align(Area::center, m_next.y, known_line(), size.y);
        if (m_table->says(m_table->style.right))
            corner.x = align(Area::end, m_next.x, cell_width(), size.x);
        break;
    }
    // Without it a sum such as 11.9999 would be floored to 11 instead of 12.
    constexpr float rounding_error = .001f;
    corner = {std::floor(corner.x + rounding_error), std::floor(corner.y + rounding_error)};
    return Rect::at(corner, size);
}

void Ui::commit(Rect rect)
{
    m_line_empty = false;
    if (m_direction == Direction::cells) {
        commit_cell(rect);
        return;
    }
    m_tallest = std::max(m_tallest, rect.height());
    m_used = m_used.united(rect);
    switch (m_direction) {
    case Direction::down:
        m_next.y = rect.max.y + gap.y;
        break;
    case Direction::up:
        m_next.y = rect.min.y - gap.y;
        break;
    case Direction::left:
        m_next.x = rect.min.x - gap.x;
        break;
    default:
        m_next.x = rect.max.x + gap.x;
        break;
    }
    if (m_direction == Direction::right || m_direction == Direction::left)
        m_used.max.y = std::max(m_used.max.y, m_next.y + m_tallest);
}

// --- Lines of a row. What a line will hold at its tallest is known from the previous pass.

float Ui::known_line() const
{
    const float known = m_lines && m_line < m_lines->size() ? (*m_lines)[m_line] : 0;
    return std::max(known, m_least_line);
}

void Ui::end_line()
{
    if (!m_lines)
        return;
    // -1 differs from any real height, so a new line asks for another pass even if it turns out 0
    // high.
    if (m_line >= m_lines->size())
        m_lines->resize(m_line + 1, -1);
    float& known = (*m_lines)[m_line];
    // The items of this line were aligned by the old height, so they are drawn again with the new
    // one.
    if (differ(known, m_tallest))
        context.draw_again();
    known = m_tallest;
}

void Ui::start_line()
{
    // Has to come first: it stores `m_tallest` under the number of the line that ends here.
    end_line();
    ++m_line;
    m_next.y += std::max(m_tallest, m_least_line) + gap.y;
    if (m_direction == Direction::left) {
        m_next.x = m_room.max.x;
    } else {
        m_next.x = m_room.min.x;
        // right_side narrowed the room for its own line; the next one gets the full width back.
        m_room.max.x = m_far_edge;
    }
    m_tallest = 0;
    m_least_line = 0; // was for the row as a whole
    m_line_empty = true;
}

// --- Regions in regions

Rect Ui::column(Draw draw, std::source_location at)
{
    return region(Direction::down, {}, draw, at);
}
Rect Ui::column(const Area& area, Draw draw, std::source_location at)
{
    return region(Direction::down, area, draw, at);
}
Rect Ui::row(Draw draw, std::source_location at)
{
    return region(Direction::right, {}, draw, at);
}
Rect Ui::row(const Area& area, Draw draw, std::source_location at)
{
    return region(Direction::right, area, draw, at);
}

Rect Ui::region(Direction direction, const Area& area, Draw draw, const std::source_location& at)
{
    // With a key the id follows the entry when its list is reordered; without one it depends on
    // the place in the source and the ordinal.
    const WidgetId inner_id = area.key ? child(mix(at.line(), area.key)) : child(at);
    Measured& known = recall(context, inner_id);
    const float line_room = m_far_edge - m_room.min.x;
    if (m_wraps && differ(std::exchange(known.line_room, line_room), line_room) && context.inside().restless == 0)
        known.size = {}; // else a text that filled a line of its own would never come back beside the others
    const Vec guess{std::max(known.size.x, area.width), std::max(known.size.y, area.height)};
    const Rect placed = place(guess);

    // Asked after place(), which may have moved to a new line with more room.
    Vec room{area.width > 0 ? area.width : avail().x, avail().y};
    if (area.max_width > 0)
        room.x = std::min(room.x, area.max_width);
    Ui ui = inner(inner_id, {placed.min + area.pad, placed.min + room - area.pad}, direction);
    ui.m_outline = placed;
    ui.m_align = direction == Direction::right && area.align == Area::start ? Area::center : area.align;
    ui.m_wraps = area.wrap;
    // Here the region can be moved to where it has room, so its contents may be wider than what is
    // left at this spot. A fixed or greatest width rules that out.
    const bool makes_room =
        m_wraps || m_may_grow > 0 || m_direction == Direction::left || m_direction == Direction::cells;
    if (makes_room && area.width == 0 && area.max_width == 0)
        ui.m_may_grow = widest_item() - 2 * area.pad.x;
    ui.gap = area.gap.value_or(gap);
    if (direction == Direction::right) {
        ui.m_lines = &known.lines;
        // A row of height 44 with a padding of 6 centres its first line in 32, even if its items
        // are lower.
        ui.m_least_line = std::max(area.height - 2 * area.pad.y, 0.f);
    }
    draw(ui);
    if (direction == Direction::right) {
        ui.end_line();
        // Forgets the heights of lines that no longer exist.
        known.lines.resize(ui.m_line + 1);
    }

    // The used area is measured from `placed.min`, so the leading padding is in it already: placed
    // at 10 with contents ending at 100 and a padding of 12, the size is 102.
    const Vec size{std::max(ui.m_used.max.x + area.pad.x - placed.min.x, area.width),
                   std::max(ui.m_used.max.y + area.pad.y - placed.min.y, area.height)};
    // In a column aligned at the start, a region's own size doesn't affect where it stands, and
    // commit() below uses the new size at once. Elsewhere it was placed by the old size and must
    // be drawn again.
    const bool place_depends = m_direction != Direction::down || m_align != Area::start;
    if (!known.known || (place_depends && differ(size, known.size)))
        context.draw_again();
    known.size = size;
    known.known = true;
    const Rect covered = Rect::at(placed.min, size);
    commit(covered);
    return covered;
}

void Ui::right_side(Draw draw, std::source_location at)
{
    const WidgetId inner_id = child(at);
    Measured& known = recall(context, inner_id);
    // Goes by the width of the previous pass, and also applies to rows that don't wrap.
    if (!m_line_empty && known.size.x > 0 && m_next.x + known.size.x > m_room.max.x + same)
        start_line();
    const float top = std::floor(align(Area::center, m_next.y, known_line(), known.size.y));
    Ui ui = inner(inner_id, {{m_next.x, top}, m_room.max}, Direction::left);
    ui.m_align = Area::center;
    // The left limit is that of the whole row, so in this pass the items may run over what stands
    // there. The width measured then makes the row start a new line in the next pass.
    ui.m_far_edge = m_room.min.x;
    ui.m_next = {m_room.max.x, top};
    ui.m_used = {ui.m_next, ui.m_next};
    ui.m_lines = &known.lines;
    draw_backward(ui, draw);
    ui.end_line();
    known.lines.resize(ui.m_line + 1);

    if (differ(ui.m_used.size(), known.size))
        context.draw_again();
    known.size = ui.m_used.size();
    m_tallest = std::max(m_tallest, ui.m_used.height());
    // The row now reaches its right edge, and what follows gets the room before these items: with
    // an edge at 400, 90 points of items and a gap of 10, it ends at 300.
    m_used.max = {std::max(m_used.max.x, m_room.max.x), std::max(m_used.max.y, m_next.y + m_tallest)};
    m_room.max.x = ui.m_used.min.x - gap.x;
    m_line_empty = false;
}

void Ui::bottom_side(Draw draw, std::source_location at)
{
    const WidgetId inner_id = child(at);
    Measured& known = recall(context, inner_id);
    // The lower edge of the room, or further down if the contents need it: with a room ending at
    // 400, `m_next.y` at 380 and contents 50 high, it is 430.
    const float bottom = std::max(std::floor(m_room.max.y), std::ceil(m_next.y + known.size.y));
    Ui ui = inner(inner_id, {{m_room.min.x, m_next.y}, {m_room.max.x, bottom}}, Direction::up);
    ui.m_next = {m_room.min.x, bottom};
    ui.m_used = {ui.m_next, ui.m_next};
    draw_backward(ui, draw);

    if (differ(ui.m_used.height(), known.size.y))
        context.draw_again();
    known.size = ui.m_used.size();
    m_used = m_used.united(ui.m_used);
    m_room.max.y = ui.m_used.min.y - gap.y;
}

void Ui::columns(int count, FunctionRef<void(int, Ui&)> draw, float between, std::source_location at)
{
    const WidgetId inner_id = child(at);
    const auto parts = static_cast<float>(count);
    // `count` has to be at least 1. Rounding down keeps the columns on whole points: 325 points
    // for three columns with 10 between them give 101 each, and the last 2 stay empty.
    const float width = std::floor((avail().x - between * (parts - 1)) / parts);
    const Vec corner = place({avail().x, 0}).min;
    float bottom = corner.y;
    for (int i = 0; i < count; ++i) {
        const float left = corner.x + static_cast<float>(i) * (width + between);
        Ui ui = inner(mix(inner_id, static_cast<std::uint64_t>(i)),
                      {{left, corner.y}, {left + width, m_room.max.y}}, Direction::down);
        draw(i, ui);
        bottom = std::max(bottom, ui.m_used.max.y);
    }
    commit({corner, {corner.x + parts * (width + between) - between, bottom}});
}

void Ui::panel(Side side, float size, const PanelStyle& style, Draw draw, std::source_location at)
{
    const WidgetId inner_id = child(at);
    Measured& known = recall(context, inner_id);
    const bool upright = side == Side::left || side == Side::right;
    // A panel sized by its contents takes last pass's measure. The first time that is 0, and the
    // comparison at the end asks for another pass.
    const bool fits_contents = size <= 0;
    if (fits_contents)
        size = upright ? known.size.x : known.size.y;
    Rect rect = m_room;
    // Each case moves one edge of the room and gives the panel the same edge, held within the room
    // so that a panel too large takes just what is left.
    switch (side) {
    case Side::top:
        rect.max.y = m_room.min.y = std::min(m_room.min.y + size, m_room.max.y);
        break;
    case Side::bottom:
        rect.min.y = m_room.max.y = std::max(m_room.max.y - size, m_room.min.y);
        break;
    case Side::left:
        rect.max.x = m_room.min.x = std::min(m_room.min.x + size, m_room.max.x);
        break;
    case Side::right:
        rect.min.x = m_room.max.x = std::max(m_room.max.x - size, m_room.min.x);
        break;
    }
    // Filling starts afresh in the remaining room, so panels have to be cut off before other items
    // are drawn.
    m_next = m_room.min;
    m_far_edge = m_room.max.x;
    m_used = {m_room.min, m_room.min};
    fill(rect, style.fill);
    Ui ui = inner(mix(inner_id, panel_salt), {rect.min + style.pad, rect.max - style.pad}, Direction::down);
    ui.gap = {10, 8};
    // Its room is only as wide as the previous measure, so without this its items would be held to
    // that width and the panel could not grow.
    if (fits_contents && upright)
        ui.m_may_grow = context.screen().x;
    {
        const Clip cut(context, rect);
        if (style.line.visible())
            stroke(rect, style.line);
        draw(ui);
    }
    const Vec filled = ui.m_used.size() + style.pad * 2;
    if (fits_contents && differ(upright ? filled.x : filled.y, size))
        context.draw_again();
    known.size = filled;
}

} // namespace tendora
