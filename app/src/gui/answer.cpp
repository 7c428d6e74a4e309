// How widgets answer the pointer and the keys, and how they are listed.
#include "comun/texto.h"
#include "gui/inside.h"

#include <utility>

namespace tendora {

/// Of all widgets under the pointer, the last one in the uppermost window has it.
void Context::Inside::offer(WidgetId widget, Rect rect, Answer kind)
{
    if (!rect.contains(pointer.at) || window < pointer.found.window)
        return;
    // The part of a widget that is clipped away, as in a scrolled list, must not answer. The clip
    // rectangle goes through `points` first, to be compared in the pointer's units.
    const ImVec4 clip = paper->_CmdHeader.ClipRect;
    if (Rect{points({clip.x, clip.y}), points({clip.z, clip.w})}.contains(pointer.at))
        pointer.found = {widget, window, kind};
}

void Context::Inside::settle_pointer()
{
    // While they were drawn, the widgets went by what the pass before had found. If this pass
    // found another widget or window, what they showed is out of date and one more pass is needed.
    if (pointer.found.id != pointer.hovered || pointer.window != pointer.next_window)
        again = true;
    pointer.hovered = pointer.found.id;
    pointer.hovered_kind = pointer.found.kind;
    pointer.window = pointer.next_window;
    if (pointer.hovered && pointer.hovered_kind == Answer::click)
        ImGui::SetMouseCursor(ImGuiMouseCursor_Hand);
}

// Puts the widget up for the pointer and the focus and tells what befell it. The hover it reports
// was settled after an earlier pass, since a widget drawn later may still cover this one. A widget
// that is off returns before it is offered, so it gets neither pointer nor focus.
Response Ui::sense(Rect rect, WidgetId widget, bool on, bool tab_stop)
{
    Context::Inside& in = context.inside();
    Response response{.rect = rect, .id = widget};
    if (!enabled || !on)
        return response;
    if (tab_stop) {
        in.add_tab_stop(widget, rect);
        if (in.wanted_focus == widget) {
            in.wanted_focus = 0;
            in.next_focus = {.id = widget};
            context.draw_again();
        } else if (in.focus.id == widget && !in.next_focus.id && !in.wanted_focus && !in.pointer.presses_text()) {
            // The widget that has the focus must pass it on to itself in each pass. A focus that
            // was just asked for, or already given to another, goes first.
            in.next_focus = {.id = widget};
        }
        response.focused = in.next_focus.id == widget;
    }
    in.offer(widget, rect, Context::Inside::Answer::click);
    const bool under_pointer = in.pointer.hovered == widget;
    // While the button is held down on one widget, no other lights up under the pointer.
    response.hovered = under_pointer && (in.pointer.pressed == 0 || in.pointer.pressed == widget);
    response.held = under_pointer && in.pointer.pressed == widget;
    // What has come under the pointer since the first half of a double click was never meant.
    const bool is_meant = !in.pointer.second_half || (repeats && in.pointer.first_half == widget);
    // A click comes with the release, and only if the pointer is still over the widget; a double
    // click already comes with the press.
    response.clicked = under_pointer && in.pointer.released == widget && is_meant;
    response.double_clicked = response.held && in.pointer.double_click;
    const bool is_text = in.input.typed.size() > 1; // a space in the midst of it presses nothing
    // `focus.id` is asked as well, because `response.focused` is already true in the pass in which
    // the focus arrives: the key that brought it here must not press this widget too.
    if (response.focused && in.focus.id == widget &&
        (in.take_key(Key::enter, {}, false) || (!is_text && in.take_key(Key::space, {}, false)))) {
        response.clicked = true;
        // A press by key also counts as a click on the table's row, noted with the picture and the
        // row's top edge.
        if (m_table)
            m_table->clicked = {in.pictures, m_table->row, row_rect().min.y};
    }
    if (response.clicked || response.double_clicked)
        context.draw_again();
    return response;
}

bool Ui::key(Key key, Mods mods)
{
    // The focused widget goes first: a key that it uses itself is no shortcut meanwhile.
    Context::Inside& in = context.inside();
    return !in.focus_takes(key, mods) && in.take_key(key, mods, false);
}

bool Ui::key_repeating(Key key, Mods mods)
{
    Context::Inside& in = context.inside();
    return !in.focus_takes(key, mods) && in.take_key(key, mods, true);
}

std::string Ui::typed_text()
{
    Context::Inside& in = context.inside();
    if (!in.takes_keys() || in.focus.field || in.input.typed.empty())
        return {};
    context.draw_again();
    // Handed out once: the exchange leaves it empty, so a second caller in the same picture gets
    // nothing.
    return std::exchange(in.input.typed, {});
}

std::vector<std::string> Ui::dropped_files()
{
    Context::Inside& in = context.inside();
    if (in.input.files.empty())
        return {};
    context.draw_again();
    return std::exchange(in.input.files, {});
}

void Ui::hint(const Response& response, std::string_view text)
{
    constexpr std::size_t longest = 600; // letters: what goes on under the pointer for screens helps nobody
    Context::Inside& in = context.inside();
    if (!response.hovered || text.empty())
        return;
    const std::string shown =
        count_characters(text) > longest ? first_characters(text, longest) + "…" : std::string(text);
    // The time starts again only for another text or place; the same hint keeps its `since` from
    // pass to pass.
    if (in.hint.text != shown || in.hint.rect.min != response.rect.min)
        in.hint = {.text = shown, .rect = response.rect, .since = in.now};
    in.hint.pass = in.passes;
}

bool Ui::appears(std::string_view what)
{
    struct Shown {
        int pass = -1;   // last
        int picture = 0; // first
    };
    const Context::Inside& in = context.inside();
    Shown& shown = context.mem<Shown>(child(what));
    // New is what was not drawn in the pass before. Last drawn in pass 8 and now in pass 9, 8 < 8
    // is false and it keeps its first picture; back in pass 11, 8 < 10 holds and it appears again.
    // A second call in the same pass gets the same answer.
    if (std::exchange(shown.pass, in.passes) < in.passes - 1)
        shown.picture = in.pictures;
    return shown.picture == in.pictures; // in all its passes: sizes take some to settle
}

void Ui::reveal_when_new(Rect rect, std::string_view what)
{
    std::optional<Rect>& revealed = context.inside().revealed;
    // Several new places in one pass are joined into one rectangle; the first is united with
    // itself.
    if (appears(what))
        revealed = rect.united(revealed.value_or(rect));
}

void Ui::note_window()
{
    Context::Inside::Input& input = context.inside().input;
    if (appears("window"))
        input.unseen_since = input.enter_time;
}

void Ui::report(DrawnKind kind, std::string_view text, const Response& response, bool on, bool selected)
{
    Context::Inside& in = context.inside();
    in.drawn.push_back({.kind = kind,
                        .text = std::string(text),
                        .name = {},
                        .rect = response.rect,
                        .enabled = on && enabled,
                        .selected = selected,
                        .focused = response.focused,
                        .visible = visible(response.rect),
                        .seen = response.rect.common(clip()),
                        .id = response.id,
                        .layer = in.layer});
}

void Ui::report(DrawnKind kind, std::string_view text, Rect rect, bool on, bool selected)
{
    report(kind, text, Response{.rect = rect}, on, selected);
}

} // namespace tendora
