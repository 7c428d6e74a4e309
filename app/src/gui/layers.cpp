#include "gui/layers.h"

#include "gui/inside.h"

#include <cmath>
#include <cstdio>
#include <utility>

namespace tendora {

namespace {

constexpr float shadow_room = 40; // painted outside of a window
constexpr float edge = 8;         // kept free between a window and the screen's edge
constexpr float same = .5f;
constexpr Color dimmed = rgb(0, 0, 0, 70);

/// Where a window stood and how large it was in the previous pass.
struct Placed {
    Vec at{};
    Vec size{};
    float whole_height = 0; // of its contents, also where they had to scroll
    bool known = false;
    // Floating windows only.
    Vec asked{};                // where the program wants it
    Vec dragged{};              // how far the user has taken it from there
    std::optional<Vec> grabbed; // where the pointer holds it
};

/// A framed window of a fixed width whose upper left corner is `at`.
void draw_window(Ui& ui, WidgetId id, Placed& placed, float width, const FrameStyle& frame, float max_height,
                 Draw draw)
{
    Context& context = ui.context;
    const Vec size{width, placed.known ? placed.size.y : max_height};
    const ToolkitWindow window(context, id, Rect::at(placed.at, size));
    const Clip cut(context, Rect::at(placed.at, size).expanded(shadow_room), false);
    Ui inside(context, id, Rect::at(placed.at, {width, max_height}));
    inside.note_window();
    const Response card = framed(inside, frame, [&](Ui& body) {
        body.fill_width();
        body.scroll(max_height - 2 * frame.pad.y, [&](Ui& contents) {
            contents.fill_width();
            placed.whole_height = contents.column(draw).height() + 2 * frame.pad.y;
        });
    });
    const Vec drawn = card.rect.size();
    if (!placed.known || std::abs(drawn.y - placed.size.y) > same)
        context.draw_again();
    placed.size = drawn;
    placed.known = true;
}

Vec keep_on_screen(Vec at, Vec size, Vec screen)
{
    const auto keep = [](float from, float length, float room) {
        return std::max(std::min(from, room - length - edge), edge);
    };
    return {std::floor(keep(at.x, size.x, screen.x)), std::floor(keep(at.y, size.y, screen.y))};
}

/// Lets the user take the window anywhere that answers nothing itself.
void drag(Context::Inside& in, WidgetId id, Placed& placed)
{
    in.offer(id, Rect::at(placed.at, placed.size), Context::Inside::Answer::nothing);
    if (in.pointer.pressed != id) {
        placed.grabbed.reset();
        return;
    }
    if (!placed.grabbed)
        placed.grabbed = in.pointer.at - placed.dragged;
    placed.dragged = in.pointer.at - *placed.grabbed;
    in.again = true;
}

} // namespace

ToolkitWindow::ToolkitWindow(Context& context, WidgetId id, Rect rect)
    : m_in(context.inside()), m_paper_below(m_in.paper), m_window_below(m_in.window)
{
    char name[16];
    std::snprintf(name, sizeof name, "##%08x", id);
    ImGui::SetNextWindowPos(m_in.pixels(rect.min));
    ImGui::SetNextWindowSize(m_in.pixels(rect.size()));
    ImGui::Begin(name, nullptr,
                 ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoSavedSettings |
                     ImGuiWindowFlags_NoBackground | ImGuiWindowFlags_NoScrollWithMouse | ImGuiWindowFlags_NoNav |
                     ImGuiWindowFlags_NoFocusOnAppearing);
    ImGui::BringWindowToDisplayFront(ImGui::GetCurrentWindow());
    m_in.paper = ImGui::GetWindowDrawList();
    m_in.window = ++m_in.windows;
    if (rect.contains(m_in.pointer.at)) {
        m_in.pointer.next_window = m_in.window;
        m_in.pointer.found = {0, m_in.window, Context::Inside::Answer::nothing};
    }
}

ToolkitWindow::~ToolkitWindow()
{
    ImGui::End();
    m_in.paper = m_paper_below;
    m_in.window = m_window_below;
}

void modal(Ui& ui, std::string_view title, const ModalStyle& style, Draw draw)
{
    Context& context = ui.context;
    const WidgetId id = ui.child(title);
    const Vec screen = context.screen();
    const KeyLayer keys(context, id);
    const ToolkitWindow dim(context, ui.child("dim"), {{0, 0}, screen});
    Ui behind(context, id, {{0, 0}, screen});
    behind.fill({{0, 0}, screen}, dimmed);

    Placed& placed = context.mem<Placed>(id);
    const Vec size{style.width, placed.size.y};
    const Vec centred = (screen - size) / 2;
    // When it grows or shrinks later, what lies under the pointer stays there.
    const bool is_new = behind.appears("place");
    placed.at = keep_on_screen({centred.x, is_new ? centred.y : placed.at.y}, size, screen);
    if (is_new) // else it would go on in the field in which it was left
        context.inside().covered_focus.erase(id);
    draw_window(ui, id, placed, style.width, window_frame, screen.y - 2 * edge, [&](Ui& body) {
        body.report(DrawnKind::window, title, Rect::at(placed.at, placed.size));
        if (style.show_title) {
            label(body, title, {.pt = 24, .semi = true, .fit = to_the_edge});
            body.space(4);
        }
        draw(body);
    });
}

void modal(Ui& ui, std::string_view title, float width, Draw draw)
{
    modal(ui, title, ModalStyle{.width = width}, draw);
}

void floating(Ui& ui, std::string_view name, const FloatingStyle& style, Draw draw)
{
    Context& context = ui.context;
    const WidgetId id = ui.child(name);
    Placed& placed = context.mem<Placed>(id);
    if (std::exchange(placed.asked, style.at) != style.at)
        placed.dragged = {};
    const Vec size{style.width, placed.size.y};
    const Vec corner = style.at - Vec{style.pivot.x * size.x, style.pivot.y * size.y};
    placed.at = keep_on_screen(corner + placed.dragged, size, context.screen());
    draw_window(ui, id, placed, style.width, style.frame, context.screen().y - 2 * edge, [&](Ui& body) {
        if (style.movable)
            drag(context.inside(), id, placed);
        body.report(DrawnKind::window, name, Rect::at(placed.at, placed.size));
        draw(body);
    });
}

bool drop_down(Ui& ui, const Response& anchor, float width, Draw draw)
{
    constexpr float below = 4;
    constexpr FrameStyle frame{
        .radius = 8, .pad = {8, 8}, .shadow_offset = {0, 4}, .blur = 12, .shadow = rgb(0, 0, 0, 28)};
    Context& context = ui.context;
    Context::Inside& in = context.inside();
    if (in.popup != anchor.id)
        return false;
    in.popup_pass = in.passes;
    const WidgetId id = anchor.id ^ 1;
    const Vec screen = context.screen();
    Placed& placed = context.mem<Placed>(id);
    const float room_below = screen.y - edge - anchor.rect.max.y - below;
    const float room_above = anchor.rect.min.y - below - edge;
    const bool upward = placed.whole_height > room_below && room_above > room_below;
    // Not the height it had below: for one pass it would lie under the pointer, which would choose a line.
    const float height_above = std::min(placed.whole_height, room_above);
    placed.at = {anchor.rect.min.x, upward ? anchor.rect.min.y - below - height_above : anchor.rect.max.y + below};
    width = std::max(width, anchor.rect.width());
    placed.at.x = keep_on_screen(placed.at, {width, 0}, screen).x;
    int window = 0;
    {
        const KeyLayer keys(context, id);
        draw_window(ui, id, placed, width, frame, upward ? room_above : room_below, [&](Ui& body) {
            window = in.window;
            draw(body);
            const bool is_left = !in.focus.field && !in.input.typed.empty() && in.input.typed != " ";
            if (is_left) // it was meant for the window's field
                in.input.carried += std::exchange(in.input.typed, {});
            if (is_left || body.key(Key::esc))
                context.close_popup();
        });
    }
    const bool left = in.pointer.went_down && in.pointer.window != window && in.pointer.pressed != anchor.id;
    if (left || !ui.visible(anchor.rect)) // or it would follow its widget out of the area that scrolls
        context.close_popup();
    // When it closes, Tab goes on from what opened it, unless the user has clicked elsewhere.
    const WidgetId clicked_field = in.pointer.holds_text() ? in.pointer.pressed : 0;
    if (in.top_layer == id)
        in.covered_focus[in.layer] = left ? clicked_field : anchor.id;
    return in.popup == anchor.id;
}

void note_below(Ui& ui, Rect rect, std::string_view text, Color color)
{
    constexpr Vec pad{8, 3};
    constexpr float gap = 2;
    if (!ui.visible(rect))
        return;
    Context& context = ui.context;
    Context::Inside& in = context.inside();
    const TextStyle style{.pt = 14, .color = color};
    const Vec size = ui.measure(text, style) + pad * 2;
    const Rect note = Rect::at(keep_on_screen({rect.min.x, rect.max.y + gap}, size, context.screen()), size);
    ImDrawList* const paper = std::exchange(in.paper, ImGui::GetForegroundDrawList());
    ui.shadow(note, 6, {0, 2}, 8, rgb(0, 0, 0, 30));
    ui.fill(note, color::white, 6);
    ui.stroke(note, color.faded(.4f), 6);
    ui.paint_text(note.min + pad, text, style);
    ui.report(DrawnKind::text, text, note);
    in.paper = paper;
}

} // namespace tendora
