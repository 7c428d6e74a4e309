// Scroll areas: with the wheel, by dragging the bar, and by themselves when the focus goes out of sight.
#include "gui/inside.h"

#include <cmath>

namespace tendora {

namespace {

constexpr float bar_width = 7;
constexpr float bar_room = 14; // taken from the contents
constexpr float least_thumb = 28;
constexpr float least_height = 60; // however little room is left
constexpr float wheel_step = 60;
constexpr float tolerated = 2; // a bar for less would only annoy
constexpr float reveal_margin = 12;

/// What a scroll area has, and what its contents take of it.
struct Sizes {
    Vec room{};
    Vec content{};

    bool operator==(const Sizes&) const = default;
};

/// One direction of a scroll area.
struct Axis {
    float offset = 0;
    float content = 0;
    bool has_bar = false;             // whose room is taken from the contents
    std::optional<Sizes> missed_with; // then the contents fit only as long as there is a bar
    std::optional<float> grabbed;     // where on the thumb the pointer holds it

    float most(float room) const { return std::max(0.f, content - room); }
    bool overflows(float room) const { return content > room + tolerated; }
};

struct ScrollMemory {
    Axis x;
    Axis y;
    Vec room{};
};

float along(Vec v, bool upright)
{
    return upright ? v.y : v.x;
}

/// Draws the bar in `track` and lets the user drag it.
void draw_bar(Ui& ui, Axis& axis, Rect track, bool upright, WidgetId id)
{
    const float room = along(track.size(), upright);
    const float most = axis.most(room);
    const float length = std::max(least_thumb, room * room / axis.content);
    const float run = std::max(room - length, 1.f);
    const float start = along(track.min, upright);
    const float thumb_at = start + run * axis.offset / most;
    Rect thumb = track;
    (upright ? thumb.min.y : thumb.min.x) = thumb_at;
    (upright ? thumb.max.y : thumb.max.x) = thumb_at + length;

    const Response bar = ui.sense(track.expanded(3), id, true, false);
    const Context::Inside& in = ui.context.inside();
    const float pointer = along(in.pointer.at, upright);
    const bool dragged = in.pointer.pressed == id;
    if (!dragged) {
        axis.grabbed.reset();
    } else {
        if (!axis.grabbed)
            axis.grabbed = thumb.contains(in.pointer.at) ? pointer - thumb_at : length / 2;
        axis.offset = (pointer - *axis.grabbed - start) / run * most;
    }
    ui.fill(thumb,
            dragged       ? rgb(140, 150, 166)
            : bar.hovered ? rgb(165, 174, 188)
                          : rgb(200, 207, 217),
            bar_width / 2);
}

/// Contents are made for the room beside the bar: text breaks elsewhere without it, and what fills the height
/// grows. So a bar that is no longer needed goes on trial, and if it has to come back, it stays until the sizes
/// change.
void settle_bar(Context& context, Axis& axis, float view, const Sizes& sizes)
{
    const bool needed = axis.overflows(view);
    if (needed == axis.has_bar) {
        if (!needed)
            axis.missed_with.reset();
        return;
    }
    if (!needed) {
        if (axis.missed_with == sizes)
            return;
        axis.missed_with = sizes;
    }
    axis.has_bar = needed;
    context.draw_again();
}

void scroll_by_wheel(Context::Inside& in, ScrollMemory& memory, Rect view, WidgetId area)
{
    constexpr double one_go = .3; // seconds without a turn end it
    if (in.pointer.window != in.window || !view.contains(in.pointer.at))
        return;
    constexpr float at_rest = 10; // a hand that turns the wheel moves the pointer a little
    const bool is_one_go = in.now < in.last_turn.time + one_go;
    const bool goes_on = is_one_go && in.last_turn.area == area;
    if (is_one_go && !goes_on && Rect{in.last_turn.at, in.last_turn.at}.expanded(at_rest).contains(in.pointer.at))
        return; // it only passes below the pointer while another one scrolls
    const auto turn = [&](Axis& axis, float& steps, float room) {
        const float wanted = std::clamp(axis.offset - steps * wheel_step, 0.f, axis.most(room));
        if (steps == 0 || (wanted == axis.offset && !goes_on))
            return; // at its end, the area around it scrolls, but not by the turns that were meant for this one
        if (wanted != axis.offset)
            in.pointer.click_at.reset(); // who turned the wheel means what lies there now
        axis.offset = wanted;
        steps = 0;
        in.last_turn = {area, in.now, in.pointer.at};
    };
    if (in.input.held.shift)
        std::swap(in.input.wheel.x, in.input.wheel.y);
    turn(memory.y, in.input.wheel.y, view.height());
    turn(memory.x, in.input.wheel.x, view.width());
}

void scroll_into_view(std::optional<Rect>& revealed, ScrollMemory& memory, Rect view)
{
    const auto move = [](Axis& axis, float from, float to, float view_from, float view_to) {
        if (from < view_from)
            axis.offset -= view_from - from + reveal_margin;
        else if (to > view_to)
            axis.offset += std::min(to - view_to + reveal_margin, from - view_from);
    };
    if (!revealed)
        return;
    const Vec before{memory.x.offset, memory.y.offset};
    move(memory.y, revealed->min.y, revealed->max.y, view.min.y, view.max.y);
    move(memory.x, revealed->min.x, revealed->max.x, view.min.x, view.max.x);
    const Vec shift = before - Vec{memory.x.offset, memory.y.offset};
    revealed = revealed->moved(shift).common(view); // for the area around this one
}

} // namespace

void Ui::scroll(float max_height, Draw draw, std::source_location at)
{
    const WidgetId inner_id = child(at);
    Context::Inside& in = context.inside();
    ScrollMemory& memory = context.mem<ScrollMemory>(inner_id);
    const ScrollMemory before = memory;
    const Vec corner = place({avail().x, 0}).min;
    const Vec room{avail().x, std::floor(std::max(max_height, least_height))};
    if (std::exchange(memory.room, room) != room && in.restless == 0) // another window: what it needed says nothing
        memory.x.has_bar = memory.y.has_bar = false;
    const bool bar_y = memory.y.has_bar;
    const bool bar_x = memory.x.has_bar;
    const Vec view_size{room.x - (bar_y ? bar_room : 0), room.y - (bar_x ? bar_room : 0)};
    Rect view = Rect::at(corner, view_size);

    const std::optional<Rect> revealed_before = std::exchange(in.revealed, std::nullopt);
    const Vec shift{memory.x.offset, memory.y.offset};
    Ui ui = inner(inner_id, view.moved(Vec{} - shift), Direction::down);
    {
        const Clip cut(context, view);
        draw(ui);
    }
    memory.x.content = ui.m_used.width();
    memory.y.content = ui.m_used.height();
    const Sizes sizes{room, ui.m_used.size()};
    settle_bar(context, memory.y, view_size.y, sizes);
    settle_bar(context, memory.x, view_size.x, sizes);
    view.max.y = std::min(view.max.y, view.min.y + memory.y.content);
    const float bottom = view.max.y + (bar_x ? bar_room : 0);

    memory.y.offset += std::exchange(in.pushed_down, 0.f);
    scroll_by_wheel(in, memory, view, inner_id);
    scroll_into_view(in.revealed, memory, view);
    if (!in.revealed)
        in.revealed = revealed_before;
    if (memory.y.overflows(view.height()))
        draw_bar(*this, memory.y,
                 {{corner.x + room.x - 2 - bar_width, view.min.y}, {corner.x + room.x - 2, view.max.y}}, true,
                 inner_id ^ 1);
    if (memory.x.overflows(view.width()))
        draw_bar(*this, memory.x, {{view.min.x, bottom - 2 - bar_width}, {view.max.x, bottom - 2}}, false,
                 inner_id ^ 2);
    const auto settle = [](Axis& axis, float view_room) {
        axis.offset = std::round(std::clamp(axis.offset, 0.f, axis.most(view_room)));
    };
    settle(memory.y, view.height());
    settle(memory.x, view.width());
    if (memory.x.offset != before.x.offset || memory.y.offset != before.y.offset)
        context.draw_again();

    const bool full_width = bar_y || bar_x;
    commit({corner, {full_width ? corner.x + room.x : std::min(ui.m_used.max.x, view.max.x), bottom}});
}

} // namespace tendora
