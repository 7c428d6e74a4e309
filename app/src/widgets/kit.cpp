#include "widgets/kit.h"

#include "comun/fechas.h"

#include <array>

namespace tendora {

void show_card(Ui& ui, Draw draw, std::source_location at)
{
    framed(ui, {}, draw, at);
}

void page_title(Ui& ui, std::string_view text)
{
    label(ui, text, {.pt = 26, .semi = true});
    ui.space(8);
}

void section_heading(Ui& ui, std::string_view text)
{
    label(ui, text, {.pt = 20, .semi = true});
}

void muted_label(Ui& ui, std::string_view text)
{
    label(ui, text, {.color = color::muted});
}

void error_text(Ui& ui, std::string_view text)
{
    if (!text.empty())
        label_wrapped(ui, text, {.semi = true, .color = color::red});
}

void stat_tile(Ui& ui, std::string_view caption, Cents amount, Color value)
{
    ui.column({.gap = Vec{0, 2}}, [&](Ui& tile) {
        muted_label(tile, caption);
        label(tile, format_money(amount), {.pt = 28, .semi = true, .color = value});
    });
}

void draw_status_clock(Ui& ui)
{
    const DateTime now = local_now();
    muted_label(ui, timestamp_to_display(to_stored_timestamp(now)));
    ui.context.repaint_after(60 - now.second);
}

TextStyle shrink_to_fit(const Ui& ui, std::string_view text, TextStyle style, float width)
{
    constexpr float smallest = 14;
    while (style.pt > smallest && ui.measure(text, style).x > width)
        --style.pt;
    return style;
}

} // namespace tendora
