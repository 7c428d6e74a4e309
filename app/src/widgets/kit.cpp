/*
 * Builds cards, headings, notes and amounts out of the calls of `Ui`, holding no state between
 * calls. The card functions all end in `framed`, and most of the text ones in `label` or
 * `label_wrapped`. Where room is short, text is measured before it is drawn: its letters go down a
 * point at a time until it fits or a smallest size is reached.
 */
#include "widgets/kit.h"

#include "comun/fechas.h"

#include <fmt/format.h>

#include <cmath>

namespace tendora {

namespace {

constexpr float tile_pt = 28;
constexpr FrameStyle paper{.fill = rgb(252, 252, 246), .radius = 4, .pad = {10, 10}};

// The width of one "0" stands for every character, which holds because the callers pass a
// monospaced style. If a digit measures 8.4, 32 characters take 269 after rounding up, and the
// padding on both sides makes it 289.
float paper_width(const Ui& ui, int characters, const TextStyle& style)
{
    return std::ceil(ui.measure("0", style).x * static_cast<float>(characters)) + 2 * paper.pad.x;
}

void draw_stat_tile(Ui& ui, const StatTile& tile, float pt)
{
    ui.column({.gap = Vec{0, 2}}, [&](Ui& column) {
        muted_label(column, tile.caption);
        label(column, format_money(tile.amount), {.pt = pt, .semi = true, .color = tile.color, .whole = true});
    });
}

} // namespace

void show_card(Ui& ui, Draw draw, std::source_location at)
{
    framed(ui, {}, draw, at);
}

void wide_card(Ui& ui, Draw draw, std::source_location at)
{
    wide_card(ui, {}, draw, at);
}

void wide_card(Ui& ui, std::string_view title, Draw draw, std::source_location at)
{
    const auto contents = [&](Ui& card) {
        card.fill_width();
        card.gap = {10, 8};
        if (!title.empty())
            label(card, title, {.semi = true});
        draw(card);
    };
    show_card(ui, contents, at);
}

void side_by_side(Ui& ui, Draw left, Draw right, float narrowest, std::source_location at)
{
    constexpr float between = 12;
    // With `narrowest` 300 the parts stand side by side from 612 on (2 × 300 + 12) and are stacked
    // below that.
    const bool stacked = ui.avail().x < 2 * narrowest + between;
    const auto draw = [&](int column, Ui& side) {
        side.gap.y = between;
        if (column == 0)
            left(side);
        // When stacked there is only column 0, so it draws both parts, left above right.
        if (column == 1 || stacked)
            right(side);
    };
    ui.columns(stacked ? 1 : 2, draw, between, at);
}

void page_title(Ui& ui, std::string_view text)
{
    ui.row({.height = 44}, [&](Ui& row) { label(row, text, {.pt = 26, .semi = true}); }); // as in `list_header`
}

void section_heading(Ui& ui, std::string_view text)
{
    label(ui, text, {.pt = 20, .semi = true});
}

void muted_label(Ui& ui, std::string_view text)
{
    label(ui, text, {.color = color::muted});
}

void caution_text(Ui& ui, std::string_view text)
{
    label_wrapped(ui, text, {.semi = true, .color = color::caution});
}

void error_text(Ui& ui, std::string_view text)
{
    constexpr float buttons_below = 52; // which it has just pushed down
    if (text.empty())
        return;
    const Rect rect = label_wrapped(ui, text, {.semi = true, .color = color::red}).rect;
    // The rectangle reaches below the text, so that the buttons under the message come into view
    // along with it.
    ui.reveal_when_new({rect.min, rect.max + Vec{0, buttons_below}}, text);
}

void empty_note(Ui& ui, std::string_view text)
{
    ui.column({.align = Area::center, .pad = {8, 14}, .width = ui.avail().x},
              [&](Ui& middle) { label_wrapped(middle, text, {.color = color::muted}); });
}

void value_line(Ui& ui, std::string_view caption, std::string_view value, const TextStyle& value_style,
                const TextStyle& caption_style)
{
    constexpr float widest_value = .7f;
    TextStyle style = value_style;
    // The value gets at most 70% of the width, 280 of 400, so that a long one leaves room for the
    // caption.
    style.fit = ui.avail().x * widest_value;
    ui.row([&](Ui& row) {
        // The right side goes first: the caption after it then breaks into lines within what is
        // left of the row.
        row.right_side([&](Ui& end) { label(end, value, style); });
        label_wrapped(row, caption, caption_style);
    });
}

void paper_preview(Ui& ui, std::string_view text, int characters)
{
    TextStyle style{.pt = largest_mono, .mono = true};
    // Stops at `smallest_mono` even if the paper is still too wide; `fitting` then settles the
    // width of the column.
    while (style.pt > smallest_mono && paper_width(ui, characters, style) > ui.avail().x)
        --style.pt;
    ui.column({.width = ui.fitting(paper_width(ui, characters, style))}, [&](Ui& column) {
        framed(column, paper, [&](Ui& sheet) {
            sheet.fill_width();
            sheet.gap.y = 1;
            while (!text.empty()) {
                const std::string_view line = text.substr(0, text.find('\n'));
                label(sheet, line, style);
                // The last line may have no newline after it. Without the `min`, its size + 1
                // would go past the end of `text`, which `remove_prefix` does not allow.
                text.remove_prefix(std::min(line.size() + 1, text.size()));
            }
        });
    });
}

float paper_preview_width(const Ui& ui, int characters)
{
    return paper_width(ui, characters, {.pt = largest_mono, .mono = true});
}

void large_amount(Ui& ui, Cents amount, float pt, Color ink)
{
    const std::string text = format_money(amount);
    const TextStyle style = shrink_to_fit(ui, text, {.pt = pt, .semi = true, .color = ink}, ui.avail().x);
    // The height follows from the letters after shrinking: 28 points take 32 (31.5 rounded),
    // however large `pt` was.
    const Rect rect = ui.take({ui.measure(text, style).x, std::round(pt * 1.125f)});
    ui.paint_centered(rect, text, style);
    ui.report(DrawnKind::text, text, rect);
}

void stat_tile(Ui& ui, std::string_view caption, Cents amount, Color value)
{
    draw_stat_tile(ui, {caption, amount, value}, tile_pt);
}

void stat_tiles(Ui& ui, std::initializer_list<StatTile> tiles)
{
    constexpr float between = 16;
    const auto count = static_cast<float>(tiles.size());
    const float width = (ui.avail().x - between * (count - 1)) / count;
    TextStyle style{.pt = tile_pt, .semi = true};
    // The style is handed on from tile to tile, so its size can only fall. After the last one it
    // suits the widest amount, and all tiles are drawn with it.
    for (const StatTile& tile : tiles)
        style = shrink_to_fit(ui, format_money(tile.amount), style, width);
    ui.columns(
        static_cast<int>(tiles.size()), [&](int i, Ui& part) { draw_stat_tile(part, tiles.begin()[i], style.pt); },
        between);
}

void draw_status_clock(Ui& ui)
{
    const DateTime now = local_now();
    muted_label(ui, timestamp_to_display(to_stored_timestamp(now)));
    // The next drawing is due when the minute changes: at second 45 that is in 15 seconds, at
    // second 0 in 60.
    ui.context.repaint_after(60 - now.second);
}

TextStyle shrink_to_fit(const Ui& ui, std::string_view text, TextStyle style, float width, float smallest)
{
    // The text can still be wider than `width` on return, once `smallest` is reached. A style that
    // starts at or under `smallest` comes back unchanged.
    while (style.pt > smallest && ui.measure(text, style).x > width)
        --style.pt;
    return style;
}

std::string in_whole_parts(const Ui& ui, std::string_view first, std::string_view second, const TextStyle& style)
{
    std::string line = fmt::format("{} · {}", first, second);
    return ui.measure(line, style).x <= ui.avail().x ? line : fmt::format("{}\n{}", first, second);
}

} // namespace tendora
