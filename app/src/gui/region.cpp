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

WidgetId mix(std::uint64_t a, std::uint64_t b)
{
    std::uint64_t h = (a + 0x9e3779b97f4a7c15) ^ (b * 0xbf58476d1ce4e5b9);
    h = (h ^ h >> 30) * 0xbf58476d1ce4e5b9;
    h = (h ^ h >> 27) * 0x94d049bb133111eb;
    return static_cast<WidgetId>(h ^ h >> 31) | 1; // never 0
}

float align(Area::Align how, float start, float room, float size)
{
    if (how == Area::start || size >= room)
        return start;
    return how == Area::center ? start + (room - size) / 2 : start + room - size;
}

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
    std::reverse(stops.begin() + first, stops.end());
}

} // namespace

Ui::Ui(Context& in, WidgetId own_id, Rect room, Direction direction)
    : context(in), id(own_id), direction_(direction), room_(room), used_{room.min, room.min},
      outline_{room.min, room.min}, next_(room.min), far_edge_(room.max.x)
{
}

Ui Ui::inner(WidgetId inner_id, Rect room, Direction direction) const
{
    Ui ui(context, inner_id, room, direction);
    ui.enabled = enabled;
    ui.gap = gap;
    return ui;
}

// --- Names: where the call stands in the source, and its ordinal among equal ones

WidgetId Ui::child(std::uint64_t salt)
{
    Context::Inside& in = context.inside();
    const WidgetId name = mix(table_ ? mix(id, table_->row) : id, salt); // rows out of sight are not counted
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
    return child(mix(std::hash<const void*>{}(at.file_name()), std::uint64_t{at.line()} << 32 | at.column()));
}

// --- Room

Vec Ui::avail() const
{
    Vec room = room_.max - next_;
    if (direction_ == Direction::left)
        room.x = next_.x - room_.min.x;
    if (direction_ == Direction::up)
        room = {room_.max.x - room_.min.x, next_.y - room_.min.y};
    return {std::max(room.x, 0.f), std::max(room.y, 0.f)};
}

void Ui::space(float points)
{
    switch (direction_) {
    case Direction::down:
        next_.y += points;
        used_.max.y = std::max(used_.max.y, next_.y - gap.y);
        break;
    case Direction::up:
        next_.y -= points;
        break;
    case Direction::left:
        next_.x -= points;
        break;
    case Direction::right:
    case Direction::cells:
        next_.x += points;
        break;
    }
}

void Ui::fill_width()
{
    used_.max.x = std::max(used_.max.x, room_.max.x);
}

void Ui::fill_height(float height)
{
    used_.max.y = std::max(used_.max.y, used_.min.y + height);
}

Rect Ui::take(Vec size)
{
    const Rect rect = place(size);
    commit(rect);
    return rect;
}

Rect Ui::place(Vec size)
{
    Vec corner = next_;
    switch (direction_) {
    case Direction::down:
        corner.x = align(align_, room_.min.x, room_.max.x - room_.min.x, size.x);
        break;
    case Direction::up:
        corner.x = align(align_, room_.min.x, room_.max.x - room_.min.x, size.x);
        corner.y -= size.y;
        break;
    case Direction::right:
        if (wraps_ && !line_empty_ && next_.x + size.x > room_.max.x + same)
            start_line();
        corner = {next_.x, align(align_, next_.y, known_line(), size.y)};
        break;
    case Direction::left:
        if (!line_empty_ && next_.x - size.x < far_edge_ - same)
            start_line();
        corner = {next_.x - size.x, align(align_, next_.y, known_line(), size.y)};
        break;
    case Direction::cells:
        if (line_empty_)
            paint_stripe();
        corner.y = align(Area::center, next_.y, known_line(), size.y);
        break;
    }
    constexpr float rounding_error = .001f;
    corner = {std::floor(corner.x + rounding_error), std::floor(corner.y + rounding_error)};
    return Rect::at(corner, size);
}

void Ui::commit(Rect rect)
{
    line_empty_ = false;
    if (direction_ == Direction::cells) {
        commit_cell(rect);
        return;
    }
    tallest_ = std::max(tallest_, rect.height());
    used_ = used_.united(rect);
    switch (direction_) {
    case Direction::down:
        next_.y = rect.max.y + gap.y;
        break;
    case Direction::up:
        next_.y = rect.min.y - gap.y;
        break;
    case Direction::left:
        next_.x = rect.min.x - gap.x;
        break;
    default:
        next_.x = rect.max.x + gap.x;
        break;
    }
    if (direction_ == Direction::right || direction_ == Direction::left)
        used_.max.y = std::max(used_.max.y, next_.y + tallest_);
}

// --- Lines of a row. What a line will hold at its tallest is known from the previous pass.

float Ui::known_line() const
{
    const float known = lines_ && line_ < lines_->size() ? (*lines_)[line_] : 0;
    return std::max(known, least_line_);
}

void Ui::end_line()
{
    if (!lines_)
        return;
    if (line_ >= lines_->size())
        lines_->resize(line_ + 1, -1);
    float& known = (*lines_)[line_];
    if (differ(known, tallest_))
        context.draw_again();
    known = tallest_;
}

void Ui::start_line()
{
    end_line();
    ++line_;
    next_.y += std::max(tallest_, least_line_) + gap.y;
    if (direction_ == Direction::left) {
        next_.x = room_.max.x;
    } else {
        next_.x = room_.min.x;
        room_.max.x = far_edge_;
    }
    tallest_ = 0;
    least_line_ = 0; // was for the row as a whole
    line_empty_ = true;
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
    const WidgetId inner_id = area.key ? child(mix(at.line(), area.key)) : child(at);
    Measured& known = recall(context, inner_id);
    const float line_room = far_edge_ - room_.min.x;
    if (wraps_ && differ(std::exchange(known.line_room, line_room), line_room) && context.inside().restless == 0)
        known.size = {}; // else a text that filled a line of its own would never come back beside the others
    const Vec guess{std::max(known.size.x, area.width), std::max(known.size.y, area.height)};
    const Rect placed = place(guess);

    Vec room{area.width > 0 ? area.width : avail().x, avail().y};
    if (area.max_width > 0)
        room.x = std::min(room.x, area.max_width);
    Ui ui = inner(inner_id, {placed.min + area.pad, placed.min + room - area.pad}, direction);
    ui.outline_ = placed;
    ui.align_ = direction == Direction::right && area.align == Area::start ? Area::center : area.align;
    ui.wraps_ = area.wrap;
    ui.gap = area.gap.value_or(gap);
    if (direction == Direction::right) {
        ui.lines_ = &known.lines;
        ui.least_line_ = std::max(area.height - 2 * area.pad.y, 0.f);
    }
    draw(ui);
    if (direction == Direction::right) {
        ui.end_line();
        known.lines.resize(ui.line_ + 1);
    }

    const Vec size{std::max(ui.used_.max.x + area.pad.x - placed.min.x, area.width),
                   std::max(ui.used_.max.y + area.pad.y - placed.min.y, area.height)};
    const bool place_depends = direction_ != Direction::down || align_ != Area::start;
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
    if (!line_empty_ && known.size.x > 0 && next_.x + known.size.x > room_.max.x + same)
        start_line();
    const float top = std::floor(align(Area::center, next_.y, known_line(), known.size.y));
    Ui ui = inner(inner_id, {{next_.x, top}, room_.max}, Direction::left);
    ui.align_ = Area::center;
    ui.far_edge_ = room_.min.x;
    ui.next_ = {room_.max.x, top};
    ui.used_ = {ui.next_, ui.next_};
    ui.lines_ = &known.lines;
    draw_backward(ui, draw);
    ui.end_line();
    known.lines.resize(ui.line_ + 1);

    if (differ(ui.used_.size(), known.size))
        context.draw_again();
    known.size = ui.used_.size();
    tallest_ = std::max(tallest_, ui.used_.height());
    used_.max = {std::max(used_.max.x, room_.max.x), std::max(used_.max.y, next_.y + tallest_)};
    room_.max.x = ui.used_.min.x - gap.x;
    line_empty_ = false;
}

void Ui::bottom_side(Draw draw, std::source_location at)
{
    const WidgetId inner_id = child(at);
    Measured& known = recall(context, inner_id);
    const float bottom = std::max(std::floor(room_.max.y), std::ceil(next_.y + known.size.y));
    Ui ui = inner(inner_id, {{room_.min.x, next_.y}, {room_.max.x, bottom}}, Direction::up);
    ui.next_ = {room_.min.x, bottom};
    ui.used_ = {ui.next_, ui.next_};
    draw_backward(ui, draw);

    if (differ(ui.used_.height(), known.size.y))
        context.draw_again();
    known.size = ui.used_.size();
    used_ = used_.united(ui.used_);
    room_.max.y = ui.used_.min.y - gap.y;
}

void Ui::columns(int count, FunctionRef<void(int, Ui&)> draw, float between, std::source_location at)
{
    const WidgetId inner_id = child(at);
    const auto parts = static_cast<float>(count);
    const float width = std::floor((avail().x - between * (parts - 1)) / parts);
    const Vec corner = place({avail().x, 0}).min;
    float bottom = corner.y;
    for (int i = 0; i < count; ++i) {
        const float left = corner.x + static_cast<float>(i) * (width + between);
        Ui ui = inner(mix(inner_id, static_cast<std::uint64_t>(i)), {{left, corner.y}, {left + width, room_.max.y}},
                      Direction::down);
        draw(i, ui);
        bottom = std::max(bottom, ui.used_.max.y);
    }
    commit({corner, {corner.x + parts * (width + between) - between, bottom}});
}

void Ui::panel(Side side, float size, const PanelStyle& style, Draw draw, std::source_location at)
{
    const WidgetId inner_id = child(at);
    Measured& known = recall(context, inner_id);
    const bool upright = side == Side::left || side == Side::right;
    const bool fits_contents = size <= 0;
    if (fits_contents)
        size = upright ? known.size.x : known.size.y;
    Rect rect = room_;
    switch (side) {
    case Side::top:
        rect.max.y = room_.min.y = std::min(room_.min.y + size, room_.max.y);
        break;
    case Side::bottom:
        rect.min.y = room_.max.y = std::max(room_.max.y - size, room_.min.y);
        break;
    case Side::left:
        rect.max.x = room_.min.x = std::min(room_.min.x + size, room_.max.x);
        break;
    case Side::right:
        rect.min.x = room_.max.x = std::max(room_.max.x - size, room_.min.x);
        break;
    }
    next_ = room_.min;
    far_edge_ = room_.max.x;
    used_ = {room_.min, room_.min};
    fill(rect, style.fill);
    if (style.line.visible())
        stroke(rect, style.line);
    Ui ui = inner(mix(inner_id, panel_salt), {rect.min + style.pad, rect.max - style.pad}, Direction::down);
    ui.gap = {10, 8};
    {
        const Clip cut(context, rect);
        draw(ui);
    }
    const Vec filled = ui.used_.size() + style.pad * 2;
    if (fits_contents && differ(upright ? filled.x : filled.y, size))
        context.draw_again();
    known.size = filled;
}

} // namespace tendora
