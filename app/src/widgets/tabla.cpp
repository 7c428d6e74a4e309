/*
 * Draws lists as tables that scroll, and turns clicks on headings into a sort state which the
 * caller must apply to the rows. data_table opens a scroll area, lays out the shown columns in it,
 * then draws head and body; the body calls the caller's function for a row and ends the row
 * afterwards. table_card puts a frame around the same path and works out the height. The cell
 * functions are meant to be called inside the caller's row function: they first take their place,
 * then paint into it. Between pictures, what was last searched is remembered for the scroll
 * position.
 */
#include "widgets/tabla.h"

#include "comun/texto.h"
#include "widgets/kit.h"

#include <fmt/format.h>

#include <cmath>
#include <utility>

namespace tendora {

namespace {

constexpr float row_height = 32;
constexpr float between_rows = 4;
constexpr float row_margin = 8;
constexpr float smallest_letters = 3; // points below those of a form
constexpr float middle_window = 1300;
constexpr float large_window = 1600;
constexpr float row_radius = 6;
constexpr std::size_t short_table = 40; // rows; all are drawn, each as high as it needs

/// In a small window the headings, not the rows, are what makes a table too wide.
TextStyle heading_style(const Ui& ui, bool active)
{
    return {.pt = ui.context.screen().x < middle_window ? 16.f : 17.f,
            .semi = true,
            .color = active ? color::primary : color::muted,
            .whole = true};
}

void draw_arrow(Ui& ui, Vec center, bool down, Color color)
{
    // The flat side and the point lie on opposite sides of the centre. y grows downwards, so a tip
    // at 4 points down and one at -4 points up.
    const float base = down ? -3 : 3;
    const float tip = down ? 4 : -4;
    ui.fill_triangle(center + Vec{-5, base}, center + Vec{5, base}, center + Vec{0, tip}, color);
}

/// All tables of a window have the same letters, whatever they hold: seven columns must fit beside a detail.
float smaller_letters(const Ui& ui)
{
    const float window = ui.context.screen().x;
    // Points taken off: none in a window of 1700, 2 in one of 1400, 3 in one of 1200.
    return window >= large_window ? 0 : window >= middle_window ? 2 : smallest_letters;
}

bool is_shown(const DataTable& table, const TableColumn& column)
{
    // The count of columns, their style and the head all ask this one function. If one of them
    // decided otherwise, the headings would stand over the wrong cells.
    return !table.narrow || !column.spare;
}

bool has_head(const DataTable& table)
{
    return !std::ranges::all_of(table.columns, &std::string_view::empty, &TableColumn::title);
}

constexpr int most_name_lines = 2;

TableStyle table_style(const Ui& ui, const DataTable& table)
{
    // Beside whole buttons a second line is hardly higher. Where each row has its room, none moves away from the
    // pointer when a question makes the names narrower.
    const float least_height = table.roomy && table.uneven ? most_name_lines * ui.measure(" ").y : row_height;
    TableStyle style{.between = {table.dense ? 10.f : 18.f, table.roomy ? 2 * between_rows : between_rows},
                     .row_height = least_height,
                     .head_height = row_height,
                     .spread = true,
                     .margin = row_margin,
                     .smaller = table.roomy   ? 0
                                : table.small ? smallest_letters
                                              : smaller_letters(ui)};
    // `i` counts the shown columns only, because the style speaks of columns as they are laid out.
    // With a name, a spare phone and an amount in a narrow table, the amount has index 1 and sets
    // bit 1, not bit 2.
    for (std::size_t i = 0; const TableColumn& column : table.columns) {
        if (!is_shown(table, column))
            continue;
        const TableColumn::Kind kind = column.kind;
        if (kind == TableColumn::stretch)
            style.stretch = i;
        if (kind == TableColumn::amount)
            style.right |= 1u << i;
        if (kind == TableColumn::amount || kind == TableColumn::whole)
            style.whole |= 1u << i;
        ++i;
    }
    return style;
}

void draw_sorting_heading(Ui& head, std::string_view text, int column, SortState& state)
{
    constexpr float arrow_width = 10;
    constexpr float arrow_gap = 4;
    const bool active = state.column == column;
    const TextStyle style = heading_style(head, active);
    const Rect rect = head.take_text(text, style, {arrow_gap + arrow_width, 0});
    const Response heading = head.sense(rect.expanded(4), head.child(static_cast<std::uint64_t>(column)));
    if (heading.focused)
        head.stroke(heading.rect, color::primary, row_radius);
    head.paint_text(rect.min, text, head.in_cell(style));
    draw_arrow(head, {rect.max.x - arrow_width / 2, rect.center().y + 1}, active && state.descending,
               active ? color::primary : color::border);
    head.hint(heading, "Ordenar");
    head.report(DrawnKind::button, text, heading, true, active);
    // A heading clicked again and again goes from ascending to descending and back; another column
    // begins ascending. Only the state changes here, the rows do not.
    if (heading.clicked)
        state = {column, active && !state.descending};
}

void draw_head(Ui& head, const DataTable& table)
{
    const Rect row = head.row_rect();
    head.fill({{row.min.x, row.min.y + between_rows / 2}, {row.max.x, row.max.y - between_rows / 2}}, color::panel,
              row_radius);
    // Set while the headings are drawn and put back after the loop, so that what follows finds the
    // value it had before.
    const bool repeats = std::exchange(head.repeats, true);
    // Unlike in table_style, `i` also counts the columns left out, since it is raised before the
    // test. So SortState names the same column whether the table is narrow or not.
    for (int i = -1; const TableColumn& column : table.columns) {
        ++i;
        if (!is_shown(table, column))
            continue;
        if (table.sort && !column.title.empty())
            draw_sorting_heading(head, column.title, i, *table.sort);
        else
            label(head, column.title, heading_style(head, false));
    }
    head.repeats = repeats;
}

void draw_body(Ui& body, const DataTable& table, DrawRow draw_row)
{
    const std::size_t count = table.rows;
    // Under a head the stripes fall on rows 1, 3, 5, which keeps the first row apart from the
    // filled head; without one they begin at row 0.
    const std::size_t first_stripe = has_head(table) ? 1 : 0;
    const auto draw = [&](std::size_t i) {
        if (i % 2 == first_stripe)
            body.fill(body.row_rect(), color::stripe, row_radius);
        draw_row(body, i);
        body.end_row();
    };
    // Up to 40 rows the plain loop draws them all; from 41 on `rows` is given the count and calls
    // `draw` itself, unless the table is uneven.
    if (count > short_table && !table.uneven)
        return body.rows(count, draw);
    for (std::size_t i = 0; i < count; ++i)
        draw(i);
}

float name_height(const Ui& row, std::string_view text, const TextStyle& shown)
{
    const Vec line = row.measure(text, shown);
    if (line.x <= row.cell_width())
        return line.y;
    // A name too wide for its cell gets the height of its broken lines, but at most two: with
    // lines of 20, a name of three lines gets 40 and not 60.
    return std::min(row.measure(text, shown, row.cell_width()).y, most_name_lines * line.y);
}

Rect take_name(Ui& row, std::string_view text, const TextStyle& style)
{
    const TextStyle shown = row.in_cell(style);
    // The last argument is room added to that of a single line: 40 - 20 = 20 for a name in two
    // lines, 0 for one that fits.
    return row.take_text(text, style, {0, name_height(row, text, shown) - row.measure(text, shown).y});
}

void paint_name(Ui& row, Rect rect, std::string_view text, const TextStyle& shown, float width)
{
    // Out of sight, cutting and painting are spared. The place was taken before this call, so the
    // layout does not change.
    if (!row.visible(rect))
        return;
    const std::string cut = row.cut_to_fit(text, shown, width, most_name_lines);
    row.paint_text(rect.min, cut, shown, width);
    if (cut != text)
        hover_text(row, rect, text);
}

void underline_name(Ui& row, Vec corner, std::string_view text, const TextStyle& shown, float width)
{
    constexpr float rise = 3;
    const std::string cut = row.cut_to_fit(text, shown, width, most_name_lines);
    // Cut and broken with the same style and width as in paint_name, so that there is one rule
    // under each painted line. With lines of 20 they lie 17 and 37 below the corner.
    for (const std::string& line : split(row.break_to_fit(cut, shown, width), '\n')) {
        const Vec size = row.measure(line, shown);
        row.fill(Rect::at(corner + Vec{0, size.y - rise}, {size.x, 1}), shown.color);
        corner.y += size.y;
    }
}

} // namespace

void show_from_top(Ui& view, std::string_view of)
{
    std::string& shown = view.context.mem<std::string>(view.id);
    // The same text leaves the scroll position alone; a different one is remembered first and then
    // brings the top into view.
    if (shown == of)
        return;
    shown = of;
    view.reveal_when_new(Rect::at(view.bounds().min, {1, 1}), of);
}

void data_table(Ui& ui, const DataTable& table, DrawRow draw_row, std::source_location at)
{
    const auto draw_cells = [&](Ui& cells) {
        if (!has_head(table))
            return draw_body(cells, table, draw_row);
        cells.head_and_body([&](Ui& head) { draw_head(head, table); },
                            [&](Ui& body) { draw_body(body, table, draw_row); });
    };
    const auto draw_view = [&](Ui& view) {
        // Sorting counts as part of the search: "ana", sorted by column 2 and descending, becomes
        // "ana 2 true".
        std::string of(table.of);
        if (table.sort && table.sort->column) // in another order it begins anew too
            of += fmt::format(" {} {}", *table.sort->column, table.sort->descending);
        show_from_top(view, of);
        const auto shown = std::ranges::count_if(
            table.columns, [&](const TableColumn& column) { return is_shown(table, column); });
        view.table(static_cast<int>(shown), table_style(view, table), draw_cells);
    };
    ui.scroll(table.max_height > 0 ? table.max_height : all_rows, draw_view, at);
    if (table.rows == 0 && !table.empty.empty())
        empty_note(ui, table.empty);
}

void table_card(Ui& ui, const DataTable& table, DrawRow draw_row, std::source_location at)
{
    table_card(ui, {}, table, draw_row, at);
}

void table_card(Ui& ui, std::string_view title, const DataTable& table, DrawRow draw_row, std::source_location at)
{
    constexpr float least_height = 5 * (row_height + between_rows);
    const auto draw = [&](Ui& card) {
        card.fill_width();
        card.gap.y = 8;
        if (!title.empty())
            card.column({.pad = {row_margin, 2}}, [&](Ui& top) { label(top, title, {.semi = true}); });
        DataTable sized = table;
        if (table.max_height <= 0) {
            // Asked after the title has been drawn, so the table gets what is left below it. With
            // less than 5 * 36 = 180 left, it takes 180 all the same.
            sized.max_height = std::max(std::floor(card.avail().y), least_height);
            card.fill_height(card.bounds().height());
        }
        data_table(card, sized, draw_row);
    };
    framed(ui, {.pad = {8, 8}}, draw, at);
}

Response selectable_row(Ui& row, std::string_view name, bool selected)
{
    const Rect rect = row.row_rect();
    const Response whole = row.sense(rect, row.child(name));
    if (selected || whole.hovered)
        row.fill(rect, selected ? color::light_blue : color::light, row_radius);
    if (selected)
        row.fill({rect.min + Vec{0, 8}, {rect.min.x + 3, rect.max.y - 8}}, color::primary, 1.5f);
    if (whole.focused)
        row.stroke(rect, color::primary, row_radius);
    Response listed = whole; // by its margin, the one part in which no link can stand
    listed.rect.max.x = rect.min.x + row_margin;
    row.report(DrawnKind::option, name, listed, true, selected);
    // The caller gets the answer of the whole row; only the report was narrowed to its margin.
    return whole;
}

void name_cell(Ui& row, std::string_view text, const TextStyle& style)
{
    // Read before take_name uses up the cell, as in the other name cells.
    const float width = row.cell_width();
    const Rect rect = take_name(row, text, style);
    paint_name(row, rect, text, row.in_cell(style), width);
    row.report(DrawnKind::text, text, rect);
}

Response name_link(Ui& row, std::string_view text, const TextStyle& style)
{
    const TextStyle shown = row.in_cell(style);
    const float width = row.cell_width();
    const Rect rect = take_name(row, text, style);
    const Response response = row.sense(rect, row.child(text));
    paint_name(row, rect, text, shown, width);
    if (response.hovered || response.focused)
        underline_name(row, rect.min, text, shown, width);
    row.report(DrawnKind::button, text, response);
    return response;
}

void two_line_cell(Ui& row, std::string_view text, std::string_view below, const TextStyle& style)
{
    const TextStyle shown = row.in_cell(style);
    const TextStyle small = row.in_cell({.pt = style.pt - 2, .color = color::muted});
    const float width = row.cell_width();
    const float height = name_height(row, text, shown);
    const Vec upper = row.measure(text, shown);
    const Vec lower = row.measure(below, small);
    // The place is widened and heightened for the text below. If that measures 110 by 16 and the
    // name 80 by 20 on one line, 40 on two, this adds 30 to the width and 40 - 20 + 16 = 36 to the
    // height.
    const Rect rect = row.take_text(text, style, {std::max(lower.x - upper.x, 0.f), height - upper.y + lower.y});
    const Rect name{rect.min, {rect.max.x, rect.min.y + height}};
    paint_name(row, name, text, shown, width);
    row.report(DrawnKind::text, text, name);
    label_in(row, {{rect.min.x, rect.min.y + height}, rect.max}, below, small);
}

} // namespace tendora
