/*
 * Draws a stepper in one strip, minus button, number, plus button, and returns the step that was
 * clicked. It holds no quantity: the caller passes the number in and applies the result.
 */
#include "widgets/cantidad.h"

#include "widgets/kit.h"

namespace tendora {

namespace {

constexpr float margin = 2;
constexpr float number_width = 30;

bool draw_step(Ui& ui, std::string_view sign, float side)
{
    constexpr float radius = 6;
    const Response button = ui.sense(ui.take({side, side}), ui.child(sign));
    if (button.hovered || button.held)
        ui.fill(button.rect, button.held ? color::border : color::white, radius);
    if (button.focused)
        ui.stroke(button.rect, color::primary, radius, 2);
    ui.paint_centered(button.rect, sign, {.pt = 20});
    ui.report(DrawnKind::button, sign, button);
    return button.clicked;
}

} // namespace

int draw_quantity_stepper_row(Ui& ui, std::int64_t quantity, float height, std::source_location at)
{
    // At a height of 42 a button is 38 wide and the strip 2 * 38 + 30 + 4 = 110.
    const float side = height - 2 * margin;
    const Rect whole = ui.take({2 * side + number_width + 2 * margin, height});
    ui.fill(whole, color::light, 8);

    Ui row(ui.context, ui.child(at), whole.expanded(-margin), Ui::Direction::right);
    row.enabled = ui.enabled;
    row.repeats = true;
    // The two buttons and the number fill the inner width exactly, so a gap would push "+" over
    // the edge.
    row.gap = {};
    const bool fewer = draw_step(row, "−", side);
    const Rect place = row.take({number_width, side});
    const bool more = draw_step(row, "+", side);

    const std::string number = std::to_string(quantity);
    ui.paint_centered(place, number, shrink_to_fit(ui, number, {.pt = 19, .semi = true}, number_width + 4));
    ui.report(DrawnKind::text, number, place);
    // As integers the two clicks give 1, -1 or 0.
    return more - fewer;
}

} // namespace tendora
