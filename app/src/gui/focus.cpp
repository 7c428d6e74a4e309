// Who gets the keys: the topmost layer, and in it first the widget that has the focus.
#include "gui/inside.h"

namespace tendora {

// Tells whether the focused widget claims a key, without using it up. A widget that isn't a field
// claims Enter and plain printable keys; a field claims what it edits with.
bool Context::Inside::focus_takes(Key key, Mods mods) const
{
    if (!focus.id || mods.alt)
        return false;
    if (!focus.field)
        return key == Key::enter || (is_printable(key) && !mods.ctrl);
    if (mods.ctrl)
        return is_printable(key) &&
               std::string_view(focus.leaves_undo ? "ACVXY" : "ACVXYZ").contains(static_cast<char>(key));
    switch (key) {
    case Key::enter:
        return focus.takes_enter;
    case Key::del:
        return focus.takes_delete;
    case Key::left:
    case Key::right:
    case Key::home:
    case Key::end:
    case Key::backspace:
        return true;
    case Key::up:
    case Key::down:
    case Key::page_up:
    case Key::page_down:
        return focus.several_lines;
    default:
        return is_printable(key);
    }
}

// Hands out each press once: the first unused match is marked, and `again` is set because of it.
bool Context::Inside::take_key(Key key, Mods mods, bool repeating)
{
    if (!takes_keys())
        return false;
    for (KeyPress& press : input.keys) {
        // Shift counts one way only: a caller that asks without it also gets the shifted press, so
        // the shifted variant has to be asked for first.
        const bool same = press.key == key && press.mods.ctrl == mods.ctrl && press.mods.alt == mods.alt &&
                          (press.mods.shift || !mods.shift);
        if (same && !press.used && (repeating || !press.repeat)) {
            press.used = again = true;
            return true;
        }
    }
    return false;
}

void Context::Inside::add_tab_stop(WidgetId widget, Rect rect)
{
    tab_stops.push_back({widget, layer});
    // Answers a request from `move_focus_by_tab` once; clearing `reveal` keeps later pictures from
    // revealing the widget again.
    if (reveal == widget) {
        revealed = rect;
        reveal = 0;
    }
}

/// A dialog that opens covers the focus below it; when it closes, the focus comes back.
void Context::Inside::settle_layers()
{
    if (next_top == top_layer)
        return;
    const WidgetId focused = next_focus.id ? next_focus.id : focus.id;
    covered_focus[top_layer] = focused;
    top_layer = next_top;
    again = true;
    const auto covered = covered_focus.find(top_layer);
    // A focus that was explicitly asked for goes before the one that was covered.
    if (covered != covered_focus.end() && covered->second && !wanted_focus)
        wanted_focus = covered->second;
    covered_focus.erase(top_layer);
    if (top_layer == 0)
        covered_focus.clear();
    drop_focus = next_focus.field;
    next_focus = {};
}

void Context::Inside::settle_focus()
{
    if (focus.id != next_focus.id)
        again = true;
    // What Tab led to may have gone away with the focus of the field before it.
    const bool led_nowhere = tab_target && focus.id == tab_target && !next_focus.id && !wanted_focus &&
                             std::ranges::find(tab_stops, tab_target, &TabStop::id) == tab_stops.end();
    focus = next_focus;
    // Keeps its value when the focus goes to nothing, so that Tab can go on from there.
    if (focus.id)
        last_focused = focus.id;
    if (led_nowhere)
        move_focus_by_tab(tab_backward);
    // Only keys that no widget has used get here, so this must come after the widgets' turn.
    // Repeats are passed over: a held Tab moves once.
    for (KeyPress& press : input.keys) {
        if (press.used || press.repeat)
            continue;
        if (press.key == Key::tab) {
            press.used = true;
            move_focus_by_tab(press.mods.shift);
        } else if (press.key == Key::enter && focus.field) {
            press.used = drop_focus = again = true;
        }
    }
}

void Context::Inside::move_focus_by_tab(bool backward)
{
    std::vector<WidgetId> stops;
    for (const TabStop& stop : tab_stops)
        if (stop.layer == top_layer)
            stops.push_back(stop.id);
    if (stops.empty())
        return;
    const auto is_gone = [&](WidgetId id) { return std::ranges::find(stops, id) == stops.end(); };
    // Once the last focused widget is gone, the older order is kept, since only that still tells
    // where it stood.
    if (!is_gone(last_focused))
        tab_order = stops;
    std::vector<WidgetId> ahead = tab_order;
    const auto last = std::ranges::find(ahead, last_focused);
    if (last == ahead.end())
        ahead.clear();
    else
        std::rotate(ahead.begin(), backward ? last : last + 1, ahead.end());
    // Done after the rotation, which needs the vanished widget as its starting point: if B is gone
    // from A B C, C A remains and C is next.
    std::erase_if(ahead, is_gone);
    if (ahead.empty())
        ahead = stops;
    wanted_focus = reveal = tab_target = backward ? ahead.back() : ahead.front();
    tab_backward = backward;
    by_tab = true;
    again = true;
}

} // namespace tendora
