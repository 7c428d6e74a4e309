// From the queue of events to what one pass sees of them. A scanner types 60 characters and Enter within 30 ms:
// characters that follow each other come together, whatever may change the screen comes alone.
#include "gui/input.h"

#include "comun/texto.h"
#include "gui/inside.h"
#include "gui/signs.h"

#include <utility>

namespace tendora {

namespace {

constexpr double one_press = .08;  // a worn key, a scanner's second Enter
constexpr double first_look = .25; // before it, nobody has read what an Enter would answer
constexpr double double_click_time = .4;
constexpr double surprise_time = .8; // until somebody has seen that something else lies there now
constexpr float double_click_reach = 6;
constexpr int left_button = 0;

/// Keeps track of the modifier keys; false for any other key. The right Alt key writes characters and is no
/// shortcut.
bool note_modifier(Mods& held, int code, bool down)
{
    enum : int {
        left_shift = 340,
        left_ctrl = 341,
        left_alt = 342,
        right_shift = 344,
        right_ctrl = 345,
        last = 348
    };
    if (code == left_shift || code == right_shift)
        held.shift = down;
    if (code == left_ctrl || code == right_ctrl)
        held.ctrl = down;
    if (code == left_alt)
        held.alt = down;
    return code >= left_shift && code <= last;
}

/// The keypad's keys count as the others of the same name.
Key to_key(int code)
{
    enum : int { keypad_0 = 320, keypad_9 = 329, keypad_enter = 335 };
    if (code == keypad_enter)
        return Key::enter;
    if (code >= keypad_0 && code <= keypad_9)
        return Key('0' + code - keypad_0);
    return Key(code);
}

/// A key that writes nothing by itself; its character follows as an event of its own.
bool writes_character(const InputEvent& event)
{
    return is_printable(to_key(event.code)) && !event.mods.ctrl && !event.mods.alt;
}

} // namespace

void Context::Inside::feed()
{
    using Kind = InputEvent::Kind;
    input.typed = std::exchange(input.carried, {});
    bool fed = !input.typed.empty();
    bool moved = false;
    while (!input.events.empty()) {
        input.last_at = now;
        const InputEvent event = input.events.front();
        if (event.kind == Kind::key && (note_modifier(input.held, event.code, event.down) || !event.down)) {
            input.events.pop_front();
            continue;
        }
        const bool comes_alone = event.kind == Kind::button || event.kind == Kind::files ||
                                 (event.kind == Kind::key && !writes_character(event));
        if ((comes_alone && fed) || (event.kind == Kind::wheel && moved))
            break; // what lies under the pointer, and what a field holds, is known only after a pass
        input.events.pop_front();
        if (is_left_over(event) || is_hasty_enter(event))
            continue;
        fed = true;
        moved |= event.kind == Kind::move || event.kind == Kind::leave;
        switch (event.kind) {
        case Kind::move:
            move_pointer(event.at);
            break;
        case Kind::leave:
            move_pointer(Pointer::outside);
            break;
        case Kind::wheel:
            input.wheel = input.wheel + event.at;
            break;
        case Kind::character:
            append_character(input.typed, static_cast<char32_t>(event.code));
            break;
        case Kind::files:
            input.files = event.files;
            break;
        case Kind::button:
            if (event.code == left_button)
                press_button(event);
            break;
        case Kind::key:
            input.keys.push_back({to_key(event.code), event.mods, event.repeat, false});
            break;
        }
        const bool presses_button = focus.id && !focus.field && input.typed == " ";
        if (comes_alone || presses_button) // what was typed after it is for the screen that it leaves
            break;
    }
}

/// What the toolkit learns of a pass's input: only what concerns its text fields.
void Context::Inside::tell_toolkit()
{
    ImGuiIO& io = ImGui::GetIO();
    io.MousePos = pointer.at == Pointer::outside ? ImVec2(-FLT_MAX, -FLT_MAX) : exact_pixels(pointer.at);
    io.MouseDown[left_button] = pointer.down && pointer.holds_text();
    io.MouseWheel = pointer.hovered_kind == Answer::text_area ? input.wheel.y : 0;
    std::ranges::fill(io.KeysDown, false);
    io.KeyCtrl = io.KeyAlt = false;
    io.KeyShift = input.held.shift;
    if (!focus.field)
        return;
    std::string buffer;
    io.AddInputCharactersUTF8(std::string(to_stand_ins(input.typed, buffer)).c_str());
    for (const KeyPress& press : input.keys) {
        const int code = static_cast<int>(press.key);
        const bool ours = press.key == Key::enter || press.key == Key::esc || press.key == Key::tab;
        if (ours || code < 0 || code >= IM_ARRAYSIZE(io.KeysDown) || (is_printable(press.key) && !press.mods.ctrl))
            continue;
        // The toolkit polls its keys. Down for one pass, and new in it, each press counts once.
        io.KeysDown[code] = true;
        io.KeysDownDuration[code] = -1;
        io.KeyCtrl = press.mods.ctrl;
        io.KeyShift = press.mods.shift;
        io.KeyAlt = press.mods.alt;
    }
}

void Context::Inside::move_pointer(Vec to)
{
    pointer.at = to;
    const Vec way = to - pointer.click_at.value_or(to);
    if (std::hypot(way.x, way.y) > double_click_reach)
        pointer.click_at.reset();
}

/// Two Enters at once are one press; the next was meant for what the first has answered, not for a window that it
/// has opened. In a text of several lines each begins a new one.
bool Context::Inside::is_hasty_enter(const InputEvent& event)
{
    using Kind = InputEvent::Kind;
    if (event.kind != Kind::key && event.kind != Kind::character && event.kind != Kind::button)
        return false;
    if (event.kind != Kind::key || to_key(event.code) != Key::enter) {
        input.enter_time = input.unseen_since = Input::long_ago;
        return false;
    }
    const double before = std::exchange(input.enter_time, focus.several_lines ? Input::long_ago : event.time);
    return event.time - before < one_press || event.time - input.unseen_since < first_look;
}

/// Hands in the midst of a text go on for a while after what it was meant for has gone.
bool Context::Inside::is_left_over(const InputEvent& event)
{
    constexpr double rest = .6; // seconds
    if (event.kind != InputEvent::Kind::key && event.kind != InputEvent::Kind::character)
        return false;
    const bool goes_on = event.time - std::exchange(input.key_time, event.time) < rest;
    input.dropping = input.dropping && goes_on;
    return input.dropping;
}

void Context::Inside::press_button(const InputEvent& event)
{
    pointer.down = event.down;
    if (!event.down) {
        pointer.released = pointer.pressed;
        pointer.pressed = 0;
        return;
    }
    pointer.went_down = true;
    pointer.pressed = pointer.hovered;
    pointer.pressed_kind = pointer.hovered_kind;
    const bool is_other = pointer.first_half && pointer.pressed != pointer.first_half;
    const bool is_double = event.time - pointer.click_time < double_click_time;
    const bool is_surprise = is_other && event.time - pointer.first_half_time < surprise_time;
    pointer.second_half = pointer.click_at && (is_double || is_surprise);
    if (!pointer.second_half)
        pointer.first_half = pointer.pressed;
    if (pointer.pressed == pointer.first_half)
        pointer.first_half_time = event.time;
    pointer.double_click = pointer.second_half && pointer.pressed == pointer.first_half;
    pointer.click_at = pointer.at;
    pointer.click_time = event.time;
    if (focus.id && !pointer.holds_text() && !pointer.second_half)
        drop_focus = true;
}

void Context::drop_input()
{
    Inside::Input& input = m_inside->input;
    input = {
        .last_at = input.last_at, .enter_time = input.enter_time, .key_time = input.key_time, .dropping = true};
    Inside::Pointer& pointer = m_inside->pointer;
    pointer.down = pointer.went_down = pointer.double_click = false;
    pointer.pressed = pointer.released = 0;
}

} // namespace tendora
