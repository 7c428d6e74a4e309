/*
 * Draws cards with figures and charts with horizontal bars. Both measure their texts first: the
 * cards to find how many fit side by side in readable letters, the chart to find how much room the
 * notes leave for bars. One Scale then serves the rows and the axis, so the lines behind the bars
 * meet the marks below them.
 */
#include "widgets/graficas.h"

#include "widgets/kit.h"

#include <algorithm>
#include <cmath>

namespace tendora {

namespace {

// -- figures

constexpr float between_cards = 10;
constexpr Vec card_pad{14, 12};
constexpr float least_figure_pt = 18;

struct FigureLetters {
    TextStyle caption{.pt = 16, .color = color::muted};
    TextStyle value;
    bool readable = true;
};

/// The largest letters in which all fit into cards that stand `across` in a row.
FigureLetters fit_figures(const Ui& ui, std::span<const Figure> figures, std::size_t across, float largest)
{
    const auto count = static_cast<float>(across);
    // Three cards in 500 get (500 - 20) / 3 = 160 each, and 132 within their padding.
    const float room = std::floor((ui.avail().x - between_cards * (count - 1)) / count) - 2 * card_pad.x;
    FigureLetters letters{.value = {.pt = largest, .semi = true}};
    for (const Figure& figure : figures) {
        // Each text starts from the size that the ones before it have reached, so in the end the
        // cards share the smallest.
        letters.caption = shrink_to_fit(ui, figure.caption, letters.caption, room);
        letters.value = shrink_to_fit(ui, figure.value, letters.value, room);
        // shrink_to_fit may stop before a caption fits, so its width is measured again.
        if (letters.value.pt < least_figure_pt || ui.measure(figure.caption, letters.caption).x > room)
            letters.readable = false;
    }
    return letters;
}

// -- bars

constexpr float bar_height = 18;
constexpr float row_height = 30;
constexpr float scroll_bar_room = 16;
constexpr float beside_bars = 12;
constexpr float least_bar_room = 60;
constexpr TextStyle row_style{.pt = 15};
constexpr TextStyle axis_style{.pt = 13, .color = color::muted};

float share_of(std::int64_t part, std::int64_t whole)
{
    // A whole of 0 counts as 1, which avoids dividing by zero: 0 of 0 is 0.
    return static_cast<float>(part) / static_cast<float>(std::max<std::int64_t>(whole, 1));
}

void paint_bar(Ui& ui, Vec left, float width, Color color)
{
    // `left` is the middle of the bar's left end. Even an amount of 0 gets a bar 2 wide, so that
    // it can be seen.
    ui.fill(Rect::at({left.x, left.y - bar_height / 2}, {std::max(width, 2.f), bar_height}), color, 3);
}

/// Where amounts lie, counted from the left edge of the chart.
struct Scale {
    float start = 0;
    float length = 0;
    Cents top = 1;
    Cents step = 1;

    float offset(Cents amount) const { return length * share_of(amount, top); }

    // Gives 0 and each multiple of `step` up to `top`, at whole positions. A step must not be 0.
    void each_step(FunctionRef<void(Cents amount, float x)> mark) const
    {
        for (Cents i = 0; i <= top / step; ++i)
            mark(i * step, std::round(start + offset(i * step)));
    }
};

Scale make_scale(const Ui& ui, const BarChart& chart, FunctionRef<Bar(std::size_t)> bar_at, float width)
{
    constexpr int most_steps = 6;
    // Sets the top of the scale without a search, so the caller has to name the largest bar; a
    // larger one would run past the scale.
    const Bar highest = bar_at(chart.highest);
    float note_width = ui.measure(highest.note, row_style).x;
    // Only the first rows in sight and the highest bar are measured, which keeps this cheap for
    // long charts.
    for (std::size_t i = 0; i < std::min(chart.bars, chart.in_sight); ++i)
        note_width = std::max(note_width, ui.measure(bar_at(i).note, row_style).x);

    Scale scale{.start = chart.name_width + beside_bars, .top = std::max<Cents>(highest.value, 1)};
    // A width of 600 with names of 70 and notes of 110 starts the bars at 82 and leaves them 600 -
    // 82 - 110 - 12 = 396.
    scale.length = std::max(width - scale.start - note_width - beside_bars, least_bar_room);
    const float label_room = ui.measure(format_money_short(scale.top / 100 * 100), axis_style).x + beside_bars;
    // Tries fewer steps until a label fits between two marks. If none does, the step for a single
    // one stays. For a top of 1 the step is 100, so only the mark at 0 appears.
    for (int steps = most_steps; steps > 0; --steps) {
        scale.step = round_step(scale.top, steps);
        if (scale.offset(scale.step) >= label_room)
            break;
    }
    return scale;
}

void draw_bar_row(Ui& ui, Rect row, const Scale& scale, const Bar& bar)
{
    const TextStyle style{.pt = row_style.pt, .semi = bar.best};
    const Vec note = ui.measure(bar.note, row_style);
    const float top = std::round(row.center().y - note.y / 2);
    // The lines come first, so that the bar and the texts lie over them.
    scale.each_step([&](Cents amount, float x) {
        ui.fill(Rect::at({row.min.x + x, row.min.y}, {1, row.height()}),
                amount == 0 ? color::hover_border : color::border);
    });
    label_in(ui, Rect::at({row.min.x, top}, {scale.start - beside_bars / 2, note.y}), bar.name, style);
    paint_bar(ui, {row.min.x + scale.start, row.center().y}, scale.offset(bar.value),
              bar.best ? color::green : color::primary);
    label_in(ui, Rect::at({row.max.x - note.x, top}, note), bar.note, row_style);
}

void draw_axis(Ui& ui, const Scale& scale)
{
    constexpr float tick = 4;
    const Rect room = ui.take({ui.avail().x, tick + ui.measure("$", axis_style).y + 2});
    ui.fill(Rect::at(room.min + Vec{scale.start, 0}, {scale.length, 1}), color::hover_border);
    scale.each_step([&](Cents amount, float x) {
        const std::string text = format_money_short(amount);
        const Vec size = ui.measure(text, axis_style);
        ui.fill(Rect::at(room.min + Vec{x, 0}, {1, tick}), color::hover_border);
        // Each label is centred under its mark, so the first one reaches to the left of where the
        // bars start.
        label_in(ui, Rect::at(room.min + Vec{x - std::round(size.x / 2), tick + 2}, size), text, axis_style);
    });
}

} // namespace

void figure_cards(Ui& ui, std::span<const Figure> figures, float largest_pt)
{
    figure_cards(ui, figures, [](Ui&, std::size_t) {}, largest_pt);
}

void figure_cards(Ui& ui, std::span<const Figure> figures, FunctionRef<void(Ui&, std::size_t)> below,
                  float largest_pt)
{
    std::size_t across = figures.size();
    // Adds a row at a time and rounds the cards across up: five figures go from 5 to 3, 2, 2 and
    // 1. One across is accepted whatever the letters.
    for (std::size_t rows = 2; across > 1 && !fit_figures(ui, figures, across, largest_pt).readable; ++rows)
        across = (figures.size() + rows - 1) / rows;
    const FigureLetters letters = fit_figures(ui, figures, across, largest_pt);

    const auto draw_card = [&](Ui& room, std::size_t i) {
        framed(room, {.pad = card_pad}, [&](Ui& card) {
            card.fill_width();
            card.gap.y = 2;
            label(card, figures[i].caption, letters.caption);
            label(card, figures[i].value, {.pt = letters.value.pt, .semi = true, .color = figures[i].color});
            below(card, i);
        });
    };
    ui.column({.width = ui.avail().x, .gap = Vec{between_cards, between_cards}}, [&](Ui& all) {
        // The last row may have fewer cards: five figures with three across give 3 and 2.
        for (std::size_t first = 0; first < figures.size(); first += across)
            all.columns(
                static_cast<int>(std::min(across, figures.size() - first)),
                [&](int column, Ui& room) { draw_card(room, first + static_cast<std::size_t>(column)); },
                between_cards);
    });
}

void bar_chart(Ui& ui, const BarChart& chart, FunctionRef<Bar(std::size_t)> bar_at, std::source_location at)
{
    // Needed before make_scale, which asks for the highest bar even if there is none.
    if (chart.bars == 0)
        return;
    const float width = ui.avail().x - (chart.bars > chart.in_sight ? scroll_bar_room : 0);
    const Scale scale = make_scale(ui, chart, bar_at, width);
    const auto draw_rows = [&](Ui& view) {
        // Takes the height of every row at once, so the scroll area knows its full length although
        // only the visible rows are drawn.
        const Rect all = view.take({std::min(width, view.avail().x), row_height * static_cast<float>(chart.bars)});
        for (std::size_t i = 0; i < chart.bars; ++i) {
            const Rect row = Rect::at(all.min + Vec{0, row_height * static_cast<float>(i)}, {width, row_height});
            if (chart.bars <= chart.in_sight || view.visible(row))
                draw_bar_row(view, row, scale, bar_at(i));
        }
    };
    const auto draw = [&](Ui& column) {
        column.scroll(row_height * static_cast<float>(chart.in_sight), draw_rows);
        // Outside the scroll area, so the axis stays in view while the rows move.
        draw_axis(column, scale);
    };
    ui.column({.width = ui.avail().x, .gap = Vec{}, .key = chart.bars}, draw, at);
}

void bar_cell(Ui& ui, std::int64_t part, std::int64_t whole, float width)
{
    const Rect room = ui.take({width, bar_height});
    paint_bar(ui, {room.min.x, room.center().y}, width * share_of(part, whole), color::primary);
}

// Tries 100, 200, 500, 1000 and so on, and takes the first step that goes into `top` at most
// `most_steps` times. For 1'412'000 and 6, a step of 200'000 goes in 7 times, so the result is
// 500'000. It is never below 100, even for a top of 0.
Cents round_step(Cents top, int most_steps)
{
    for (Cents power = 100;; power *= 10)
        for (const Cents factor : {1, 2, 5})
            if (top / (factor * power) <= most_steps)
                return factor * power;
}

} // namespace tendora
