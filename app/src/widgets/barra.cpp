/*
 * Paints the buttons, the banner and the badge of the bars. A button takes its rectangle, senses
 * the pointer there, paints from the fill up to the text and reports itself under a name; what it
 * returns is the response of this same frame.
 */
#include "widgets/barra.h"

#include <algorithm>

namespace tendora {
namespace {

constexpr float margin = 14;
constexpr float radius = 8;

Response outlined_button(Ui& ui, std::string_view text, Color ink)
{
    const TextStyle style{.color = ink};
    const Rect rect = ui.take({ui.measure(text, style).x + 2 * margin, 30});
    const Response button = ui.sense(rect, ui.child(text));
    if (button.hovered)
        ui.fill(rect, ink.faded(.1f), radius);
    ui.stroke(rect, ink, radius, button.focused ? 2 : 1);
    ui.paint_centered(rect, text, style);
    ui.report(DrawnKind::button, text, button);
    return button;
}

} // namespace

// `bar_button` takes its width from here too, so a caller that reserves room beforehand gets the
// same number.
float bar_button_width(const Ui& ui, std::string_view text, const BarButton& button)
{
    return std::max(button.min_width, ui.measure(text, {.semi = button.semi}).x + 2 * margin);
}

Response bar_button(Ui& ui, std::string_view text, const BarButton& button)
{
    // The name also makes the id: a button with a name of its own stays the same one when its text
    // changes.
    const std::string_view name = button.name.empty() ? text : button.name;
    const Rect rect = ui.take({bar_button_width(ui, text, button), bar_button_height});
    const Response response = ui.sense(rect, ui.child(name), button.enabled);
    ui.fill(rect, button.look.fill.faded(button.enabled ? 1 : .45f), radius);
    // The veil has the colour of the text, so it shows on dark and light fills alike.
    if (response.hovered && button.enabled)
        ui.fill(rect, button.look.text.faded(.06f), radius);
    ui.stroke(rect, response.focused ? color::white : rgb(255, 255, 255, 40), radius, response.focused ? 2 : 1);
    ui.paint_centered(rect, text, {.semi = button.semi, .color = button.look.text});
    ui.report(DrawnKind::button, name, response, button.enabled);
    return response;
}

bool banner(Ui& ui, std::string_view text, ButtonLook look, std::string_view button)
{
    bool clicked = false;
    // 42 is the row of 30 and a padding of 6 above and below.
    ui.panel(Ui::Side::top, 42, {.fill = look.fill, .pad = {18, 6}}, [&](Ui& strip) {
        strip.row({.height = 30}, [&](Ui& row) {
            // The button comes first; the text then gets what is left of the row.
            row.right_side([&](Ui& end) { clicked = outlined_button(end, button, look.text).clicked; });
            label(row, text, {.semi = true, .color = look.text, .fit = to_the_edge});
        });
    });
    return clicked;
}

void count_badge(Ui& ui, Vec right, std::size_t count)
{
    constexpr float height = 24;
    constexpr TextStyle style{.pt = 14, .semi = true, .color = color::navy};
    const std::string text = std::to_string(count);
    // Never narrower than high: one digit sits in a circle, and more digits stretch it to a pill.
    const float width = std::max(ui.measure(text, style).x + 14, height);
    const Rect pill = Rect::around({right.x - width / 2, right.y}, {width, height});
    ui.fill(pill, rgb(252, 211, 77), height / 2);
    ui.paint_centered(pill, text, style);
    ui.report(DrawnKind::text, "Avisos pendientes: " + text, pill);
}

} // namespace tendora
