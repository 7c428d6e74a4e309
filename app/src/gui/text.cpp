/*
 * Draws texts, links, hover hints, separators and frames on top of `Ui`. A text first takes its
 * rectangle from the region or table cell, is painted only if that is visible, and is reported
 * either way. A frame paints its background before its contents, so a change of size takes another
 * pass to show properly.
 */
#include "gui/text.h"

#include "comun/texto.h"
#include "gui/inside.h"

#include <cmath>

namespace tendora {

namespace {

// Sizes that differ by no more than this count as equal: such a difference neither cuts a text nor
// asks for another pass.
constexpr float same = .5f;

/// Paints a text that may be wider than its room; then its beginning, and the whole as hover text.
void paint_cut(Ui& ui, const Response& response, std::string_view text, const TextStyle& style)
{
    const float width = response.rect.width();
    if (ui.measure(text, style).x <= width + same) {
        ui.paint_text(response.rect.min, text, style);
        return;
    }
    ui.paint_text(response.rect.min, ui.cut_to_fit(text, style, width), style);
    hover_text(ui, response.rect, text);
}

} // namespace

Response label(Ui& ui, std::string_view text, const TextStyle& style)
{
    // `take_text` applies `in_cell` itself, so it gets the plain style. Adjusted twice, a text of
    // 15 points in a table with `smaller` 1 would be measured at 13 and painted at 14.
    const Rect rect = ui.take_text(text, style);
    label_in(ui, rect, text, ui.in_cell(style));
    return {.rect = rect};
}

void label_in(Ui& ui, Rect rect, std::string_view text, const TextStyle& style)
{
    const Response response{.rect = rect};
    if (ui.visible(rect))
        paint_cut(ui, response, text, style);
    ui.report(DrawnKind::text, text, response);
}

Response label_wrapped(Ui& ui, std::string_view text, const TextStyle& style)
{
    // With `fit` 300 the lines break at 300 in a region of 500, but at 200 in one of 200.
    const float width = style.fit > 0 ? std::min(style.fit, ui.avail().x) : ui.avail().x;
    const Response response{.rect = ui.take(ui.measure(text, style, width))};
    if (ui.visible(response.rect))
        ui.paint_text(response.rect.min, text, style, width);
    ui.report(DrawnKind::text, text, response);
    return response;
}

Response link(Ui& ui, std::string_view text, const TextStyle& style)
{
    constexpr float underline_rise = 3;
    const TextStyle shown = ui.in_cell(style);
    const Rect rect = ui.take_text(text, style);
    const Response response = ui.sense(rect, ui.child(text));
    if (ui.visible(rect)) {
        paint_cut(ui, response, text, shown);
        if (response.hovered || response.focused) {
            const float y = rect.max.y - underline_rise;
            ui.fill({{rect.min.x, y}, {rect.max.x, y + 1}}, style.color);
        }
    }
    ui.report(DrawnKind::button, text, response);
    return response;
}

void hover_text(Ui& ui, Rect rect, std::string_view text)
{
    const Context::Inside& in = ui.context.inside();
    const Vec at = in.pointer.at;
    // The spot under the pointer must itself be visible, not just some part of `rect`, or a text
    // half scrolled away would answer where it is cut off.
    const bool pointed = in.pointer.window == in.window && rect.contains(at) && ui.visible(Rect::at(at, {1, 1}));
    ui.hint({.rect = rect, .hovered = pointed}, text);
}

void separator(Ui& ui, float spacing)
{
    if (ui.is_row()) {
        constexpr float short_of_line = 2;
        const float height = std::max(ui.line_height(), 1.f);
        // A spacing of 6 takes a width of 13, with the line from 6 to 7.
        const Rect rect = ui.take({spacing * 2 + 1, height});
        ui.fill({{rect.min.x + spacing, rect.min.y + short_of_line},
                 {rect.min.x + spacing + 1, rect.max.y - short_of_line}},
                color::border);
        return;
    }
    const Rect rect = ui.take({ui.avail().x, spacing});
    const float y = std::round(rect.center().y);
    ui.fill({{rect.min.x, y}, {rect.max.x, y + 1}}, color::border);
}

bool icons_available(const Ui& ui)
{
    return ui.context.fonts().has_icons();
}

std::string icon_text(const Ui& ui, char32_t icon, std::string_view text)
{
    std::string result;
    if (icons_available(ui)) {
        append_character(result, icon);
        if (!text.empty())
            result += "   ";
    }
    return result += text;
}

Response framed(Ui& ui, const FrameStyle& style, Draw draw, std::source_location at)
{
    Response response;
    const WidgetId id = style.clickable ? ui.child(at) : 0;
    Rect painted;
    const Rect covered = ui.column(
        {.pad = style.pad},
        [&](Ui& inside) {
            painted = inside.outline();
            // Sensed before painting, because the fill and the border depend on the answer.
            if (style.clickable)
                response = inside.sense(painted, id);
            inside.shadow(painted, style.radius, style.shadow_offset, style.blur, style.shadow);
            inside.fill(painted, response.hovered ? style.hover_fill : style.fill, style.radius);
            inside.stroke(painted, response.focused ? color::primary : style.line, style.radius);
            draw(inside);
        },
        at);
    // Painted 100 high with contents that need 120, a frame is drawn again; at 100.3 it stays.
    if (std::abs(covered.width() - painted.width()) > same || std::abs(covered.height() - painted.height()) > same)
        ui.context.draw_again(); // the background was painted for another size
    // `sense` knew only the painted rectangle, and did not run at all for a frame that is not
    // clickable.
    response.rect = covered;
    return response;
}

} // namespace tendora
