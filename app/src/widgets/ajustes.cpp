/*
 * Lays out the parts of settings pages on top of the rows, columns and panels of the gui. The
 * functions hold no state: the caller's draw callbacks fill the regions, and the spinner works out
 * its position from the clock.
 */
#include "widgets/ajustes.h"

#include <cmath>
#include <numbers>

namespace tendora {

void setting_row(Ui& ui, std::string_view caption, Draw field)
{
    // The key tells apart the rows that are all made by this one call.
    ui.row({.height = 44, .gap = Vec{16, 0}, .key = std::hash<std::string_view>{}(caption)}, [&](Ui& row) {
        // The field goes first, so that the width left for the caption is known below.
        row.right_side(field);
        const std::size_t aside = caption.rfind(" (");
        if (aside == caption.npos || row.measure(caption).x <= row.avail().x) {
            label_wrapped(row, caption);
            return;
        }
        row.column({.gap = Vec{0, 0}}, [&](Ui& lines) {
            label_wrapped(lines, caption.substr(0, aside));
            label(lines, caption.substr(aside + 1), {.pt = 15, .color = color::muted});
        });
    });
}

std::optional<int> radio_list(Ui& ui, int selected, std::span<const std::string_view> labels)
{
    std::optional<int> clicked;
    ui.column({.gap = Vec{0, 0}}, [&](Ui& list) {
        // Each label is a group of its own, in which index 0 is the selected one. With `selected`
        // 2, only i = 2 passes 0.
        for (int i = 0; i < std::ssize(labels); ++i)
            if (radio_buttons(list, selected - i, labels.subspan(static_cast<std::size_t>(i), 1)))
                clicked = i;
    });
    return clicked;
}

void bottom_bar(Ui& ui, Draw draw)
{
    ui.panel(Ui::Side::bottom, 0, {.pad = {}}, [&](Ui& bar) {
        bar.space(12);
        bar.row({.height = 44, .gap = Vec{16, 0}}, draw);
    });
}

void drop_zone(Ui& ui, Draw draw)
{
    const FrameStyle zone{.fill = color::stripe, .line = color::field_border, .shadow = color::clear};
    framed(ui, zone, [&](Ui& frame) {
        frame.column({.align = Area::center, .pad = {0, 4}, .width = frame.avail().x, .gap = Vec{10, 12}}, draw);
    });
}

void paint_spinner(Ui& ui, Vec center, Color ink)
{
    constexpr int dots = 8;
    constexpr double step = .12; // seconds
    // Eight steps make one turn: at 1 s, 1 / .12 gives step 8, the same picture as step 0. Ink
    // grows from 1/8 at i = 0 to full at i = 7, so the darkest dot leads.
    const auto turned = static_cast<std::int64_t>(ui.context.now() / step);
    for (int i = 0; i < dots; ++i) {
        const float angle = static_cast<float>((turned + i) % dots) * 2 * std::numbers::pi_v<float> / dots;
        ui.fill_circle(center + Vec{9 * std::cos(angle), 9 * std::sin(angle)}, 2.25f,
                       ink.faded(static_cast<float>(i + 1) / dots));
    }
    ui.context.repaint_after(step);
}

void busy_note(Ui& ui, std::string_view text)
{
    constexpr float size = 24;
    ui.row([&](Ui& row) {
        paint_spinner(row, row.take({size, size}).center(), color::primary);
        muted_label(row, text);
    });
}

} // namespace tendora
