// Buttons: the main one with its key caps, and icons that answer.
#include "comun/texto.h"
#include "widgets/kit.h"
#include "widgets/teclas.h"

#include <cmath>
#include <utility>

namespace tendora {

namespace {

// Turns a label into a button: room is taken, the pointer sensed, the state reported, and then
// `paint_button` draws fill, border and face. Labels of `action_button` may end in key names in
// parentheses, which `split_key_names` cuts off to be drawn as key caps; the small and choice
// buttons show their label as it is. The icon buttons paint themselves and fall back to words
// where there are no icons.
constexpr float least_height = 44;
constexpr float small_height = 36;
constexpr float radius = 8;
constexpr float cap_height = 22;
constexpr float cap_margin = 6;
constexpr float between_caps = 4;
constexpr float before_caps = 10;
constexpr float side_margin = 8;
constexpr TextStyle cap_text{.pt = 13};
constexpr ButtonLook disabled_look{rgb(244, 245, 248), rgb(112, 119, 131)};
constexpr ButtonLook chosen_look{color::light_blue, color::primary};

// Takes F with one or two digits, a few named keys and whatever begins with "Ctrl+". "F12" passes;
// "F" is too short, and "Fin" is not all digits after the F.
bool is_key_name(std::string_view name)
{
    if (name.starts_with('F'))
        return name.size() >= 2 && name.size() <= 3 && keep_digits(name.substr(1)) == name.substr(1);
    return name == "Esc" || name == "Supr" || name == "Enter" || name.starts_with("Ctrl+");
}

float cap_width(const Ui& ui, std::string_view key)
{
    return ui.measure(key, cap_text).x + 2 * cap_margin;
}

// Includes the gap before the first cap, but none after the last. Caps of 20 and 30 add up to 58
// in the loop, and 58 + 10 - 4 = 64 is 10 + 20 + 4 + 30. Without keys it must be zero, or the text
// would be centred beside a gap.
float caps_width(const Ui& ui, const ButtonFace& face)
{
    float width = 0;
    for (const std::string& key : face.keys)
        width += cap_width(ui, key) + between_caps;
    return face.keys.empty() ? 0 : width + before_caps - between_caps;
}

/// Text and key caps, centred together. Where there is no room for both, the text is what counts.
void paint_face(Ui& ui, const Response& button, ButtonFace face, TextStyle style, Color cap_fill)
{
    const float room = button.rect.width() - 2 * side_margin;
    float caps = caps_width(ui, face);
    // Even shrunk, the text doesn't fit beside the caps: they go, and it gets the whole room.
    // `face` is a copy, so the caller's keys remain.
    if (ui.measure(face.text, shrink_to_fit(ui, face.text, style, room - caps)).x > room - caps) {
        face.keys.clear();
        caps = 0;
    }
    style = shrink_to_fit(ui, face.text, style, room - caps);
    // The last resort, after dropping the caps and shrinking. The hint then shows the text in
    // full.
    const std::string text = ui.cut_to_fit(face.text, style, room - caps);
    if (text != face.text)
        ui.hint(button, face.text);

    const Vec size = ui.measure(text, style);
    const Vec center = button.rect.center();
    // `caps` already holds the gap before them, so text, gap and caps are centred as one block.
    float x = center.x - (size.x + caps) / 2;
    ui.paint_text({x, center.y - size.y / 2}, text, style);
    x += size.x + before_caps;
    for (const std::string& key : face.keys) {
        const Rect cap = Rect::at({x, center.y - cap_height / 2}, {cap_width(ui, key), cap_height});
        ui.fill(cap, cap_fill, 5);
        ui.paint_centered(cap, key, {.pt = cap_text.pt, .color = style.color});
        x = cap.max.x + between_caps;
    }
}

/// What the pointer and the keyboard's focus do to a button's fill.
void paint_state(Ui& ui, const Response& button, Color ring)
{
    if (button.held || button.hovered)
        ui.fill(button.rect, rgb(0, 0, 0, button.held ? 28 : 13), radius);
    // The ring lies 2 inside the edge, and its radius is smaller by as much, which keeps it
    // parallel to the corner.
    if (button.focused)
        ui.stroke(button.rect.expanded(-2), ring, radius - 2, 2);
}

/// A disabled button is grey, not faded: one can still read what it would do.
void paint_button(Ui& ui, const Response& button, const ButtonFace& face, ButtonLook look, float pt, bool enabled)
{
    // Skips the painting alone: callers have sensed and reported the button by now, so it still
    // answers and is found when scrolled away.
    if (!ui.visible(button.rect))
        return;
    // From here to the end `ui.enabled` is true, and a disabled state shows through the look
    // alone. A return in between would leave the region enabled.
    const bool was_enabled = std::exchange(ui.enabled, true);
    // Taken from the look asked for, before the grey one replaces it, so the letters keep their
    // weight when a button is disabled.
    const bool semi = look.fill != color::light && look.fill != color::light_red;
    if (!enabled || !was_enabled)
        look = disabled_look;
    // Chosen is recognised by its fill: any look with that same fill gets the chosen border.
    const bool chosen = look.fill == chosen_look.fill;
    // Light fills need a border to stand out and a ring in the primary colour; dark ones use their
    // text colour for the ring and get stronger caps.
    const bool light = !semi || chosen || look.fill == disabled_look.fill;
    ui.fill(button.rect, look.fill, radius);
    paint_state(ui, button, light ? color::primary : look.text);
    if (light)
        ui.stroke(button.rect,
                  chosen           ? color::primary
                  : button.hovered ? color::hover_border
                                   : color::border,
                  radius);
    paint_face(ui, button, face, {.pt = pt, .semi = semi, .color = look.text}, rgb(0, 0, 0, light ? 12 : 40));
    ui.enabled = was_enabled;
}

/// Room for a text on a button, whichever face it is shown in.
Rect take_for_text(Ui& ui, std::string_view text, float pt, Vec min_size)
{
    constexpr float margin = 12;
    // Measured in semi-bold, the wider face, so a choice doesn't change its width when selected.
    // The margin is larger than the one `paint_face` keeps: a text of 61 takes 85, which leaves it
    // 85 - 16 = 69, and it is not shrunk unless the region is too narrow.
    const float width = std::ceil(ui.measure(text, {.pt = pt, .semi = true}).x) + 2 * margin;
    return ui.take({ui.fitting(std::max(width, min_size.x)), min_size.y});
}

} // namespace

// "Cobrar (F2/Enter)" becomes the text "Cobrar" with the keys "F2" and "Enter". One part that is
// no key name is enough to leave the whole label as text, so "Abono (parcial)" keeps its
// parentheses.
ButtonFace split_key_names(std::string_view label)
{
    const std::string_view trimmed = trim(label);
    const std::size_t open = trimmed.rfind('(');
    if (open == std::string_view::npos || !trimmed.ends_with(')'))
        return {label, {}};
    std::vector<std::string> keys = split(trimmed.substr(open + 1, trimmed.size() - open - 2), '/');
    if (!std::ranges::all_of(keys, is_key_name))
        return {label, {}};
    return {trim(trimmed.substr(0, open)), std::move(keys)};
}

Response action_button(Ui& ui, std::string_view label, ButtonLook look, float width, float height, bool enabled,
                       std::source_location at)
{
    // A width of zero takes all there is, and a height below `least_height` is raised to it.
    const Rect rect = ui.take({width > 0 ? ui.fitting(width) : ui.avail().x, std::max(height, least_height)});
    const Response button = ui.sense(rect, ui.child(at), enabled);
    // Reports the label with its key names, whether or not the caps find room.
    ui.report(DrawnKind::button, label, button, enabled);
    const ButtonFace face = split_key_names(label);
    // Large letters are for tall buttons that also name a key; a tall one without keys stays at
    // 18.
    const bool large = !face.keys.empty() && height >= 60;
    paint_button(ui, button, face, look, large ? 24 : 18, enabled);
    return button;
}

Response small_button(Ui& ui, std::string_view label, ButtonLook look, float min_width, bool enabled,
                      std::source_location at)
{
    const float pt = ui.in_cell({}).pt;
    const Rect rect = take_for_text(ui, label, pt, {min_width, small_height});
    const Response button = ui.sense(rect, ui.child(at), enabled);
    ui.report(DrawnKind::button, label, button, enabled);
    paint_button(ui, button, {label, {}}, look, pt, enabled);
    return button;
}

Response choice_button(Ui& ui, std::string_view label, bool selected, Vec min_size, std::source_location at)
{
    const float pt = ui.in_cell({}).pt;
    const Rect rect = take_for_text(ui, label, pt, min_size);
    const Response button = ui.sense(rect, ui.child(at));
    ui.report(DrawnKind::option, label, button, true, selected);
    paint_button(ui, button, {label, {}}, selected ? chosen_look : look::secondary, pt, true);
    return button;
}

Response icon_button(Ui& ui, char32_t icon, std::string_view fallback, bool active, std::source_location at)
{
    const bool has_icon = icons_available(ui);
    const std::string text = has_icon ? icon_text(ui, icon) : std::string(fallback);
    const TextStyle style{.pt = has_icon ? 20.f : 17.f, .color = color::white};
    const Rect rect = ui.take({std::max(44.f, ui.measure(text, style).x + 20), 38});
    const Response button = ui.sense(rect, ui.child(at));
    // Active outranks hovered, so the pointer doesn't change the fill of an active icon.
    const int veil = active ? 46 : button.hovered ? 30 : 16;
    ui.fill(rect, rgb(255, 255, 255, veil), radius);
    ui.stroke(rect, button.focused ? color::white : rgb(255, 255, 255, 40), radius, button.focused ? 2 : 1);
    ui.paint_centered(rect, text, style);
    ui.report(DrawnKind::button, fallback, button, true, active);
    return button;
}

Response small_icon_button(Ui& ui, char32_t icon, std::string_view name, Color color, std::source_location at)
{
    const bool has_icon = icons_available(ui);
    const std::string text = has_icon ? icon_text(ui, icon) : std::string(name);
    const TextStyle style{.pt = has_icon ? 20.f : 15.f, .color = color};
    const Rect rect = ui.take({std::max(36.f, ui.measure(text, style).x + 12), 36});
    const Response button = ui.sense(rect, ui.child(at));
    paint_state(ui, button, color::primary);
    ui.paint_centered(rect, text, style);
    // Without icons the name is already the text, and a hint would repeat it.
    if (has_icon)
        ui.hint(button, name);
    ui.report(DrawnKind::button, name, button);
    return button;
}

} // namespace tendora
