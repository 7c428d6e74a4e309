/*
 * Draws a month to pick a day from: the header moves the month, the grid sets the date, and the
 * footer sets it to today or removes it. Both values belong to the caller and are changed in
 * place. The header runs before the grid, so a new month shows in the grid in the same frame.
 */
#include "widgets/calendario.h"

#include "comun/texto.h"

#include <fmt/format.h>

namespace tendora {

namespace {

// Monday comes first, and `weekday` is used as an index into these columns.
constexpr std::string_view weekday_names[] = {"L", "M", "M", "J", "V", "S", "D"};
constexpr float cell_height = 36;
constexpr float radius = 8;
// The most a month can need: with its 1st in column 5, day 31 is cell 5 + 31 - 1 = 35, which is
// row 5, column 0.
constexpr int weeks = 6;

Date months_later(Date month, int months)
{
    // Counts months from zero, so that the division carries the year: December 2024 is 24299, one
    // more is 24300, and that is year 2025, month 1. Going back from January works the same way.
    // The day is set to 1, which the grid relies on.
    const int count = month.year * 12 + month.month - 1 + months;
    return {count / 12, count % 12 + 1, 1};
}

bool calendar_nav_button(Ui& ui, std::string_view glyph, std::string_view name)
{
    const Rect rect = ui.take({32, cell_height});
    const Response button = ui.sense(rect, ui.child(glyph));
    if (button.hovered)
        ui.fill(rect, color::light_blue, radius);
    if (button.focused)
        ui.stroke(rect, color::primary, radius, 2);
    ui.paint_centered(rect, glyph, {.pt = 20});
    ui.hint(button, name);
    ui.report(DrawnKind::button, glyph, button);
    return button.clicked;
}

void calendar_header(Ui& ui, Date& month)
{
    // Four buttons of 32 and the four gaps between the five parts; the title fills the rest.
    const float title_width = ui.avail().x - 4 * (32 + ui.gap.x);
    ui.row([&](Ui& row) {
        row.repeats = true;
        // A click on « or ‹ changes `month` before the title is drawn. The copy keeps the title
        // and all four steps on the month the row began with.
        const Date shown = month;
        if (calendar_nav_button(row, "«", "Año anterior"))
            month = months_later(month, -12);
        if (calendar_nav_button(row, "‹", "Mes anterior"))
            month = months_later(month, -1);
        const Rect rect = row.take({title_width, cell_height});
        const std::string title = fmt::format("{} {}", capitalize_first(month_name(shown.month)), shown.year);
        row.paint_centered(rect, title, {.semi = true});
        row.report(DrawnKind::text, title, rect);
        if (calendar_nav_button(row, "›", "Mes siguiente"))
            month = months_later(month, 1);
        if (calendar_nav_button(row, "»", "Año siguiente"))
            month = months_later(month, 12);
    });
}

bool draw_day(Ui& ui, Rect cell, Date day, bool chosen, bool today)
{
    const Response button = ui.sense(cell, ui.child(static_cast<std::uint64_t>(day.day)));
    if (chosen)
        ui.fill(cell, color::primary, radius);
    else if (button.hovered)
        ui.fill(cell, color::light_blue, radius);
    // Today gets a thin ring unless it is chosen, and focus a thicker one. On the filled cell the
    // ring is white, as the primary colour would not show there.
    if ((today && !chosen) || button.focused)
        ui.stroke(cell.expanded(-1), chosen ? color::white : color::primary, radius, button.focused ? 2.5f : 1.5f);
    const std::string number = std::to_string(day.day);
    ui.paint_centered(cell, number, {.color = chosen ? color::white : color::dark});
    ui.report(DrawnKind::button, number, button, true, chosen);
    return button.clicked;
}

/// Days of the neighbouring months stay empty.
bool calendar_day_grid(Ui& ui, Date month, std::optional<Date>& date)
{
    // Seven columns and six gaps, in whole units: a width of 280 with gaps of 2 gives 268 / 7, so
    // cells of 38 and steps of 40.
    const float cell_width = std::floor((ui.avail().x - 6 * ui.gap.x) / 7);
    const float step = cell_width + ui.gap.x;
    const Rect head = ui.take({ui.avail().x, 28});
    for (int column = 0; column < 7; ++column)
        ui.paint_centered(Rect::at({head.min.x + static_cast<float>(column) * step, head.min.y}, {cell_width, 28}),
                          weekday_names[column], {.pt = 15, .color = color::muted});

    const Date today = local_today();
    // Holds the column of the 1st only if `month` is on day 1, so the caller must pass it that
    // way.
    const int first_column = weekday(month);
    // Six weeks are taken whatever the month, so the footer stays in place while one leafs
    // through.
    const Rect grid = ui.take({ui.avail().x, weeks * (cell_height + ui.gap.y) - ui.gap.y});
    bool clicked = false;
    for (int number = 1; number <= days_in_month(month.year, month.month); ++number) {
        const int cell = first_column + number - 1;
        const Vec corner{static_cast<float>(cell % 7) * step,
                         static_cast<float>(cell / 7) * (cell_height + ui.gap.y)};
        const Date day{month.year, month.month, number};
        const Rect rect = Rect::at(grid.min + corner, {cell_width, cell_height});
        // An empty `date` equals no day. A click on the day already chosen counts as well, so a
        // caller hears of it.
        if (draw_day(ui, rect, day, date == day, day == today)) {
            date = day;
            clicked = true;
        }
    }
    return clicked;
}

bool calendar_footer(Ui& ui, std::optional<Date>& date, bool allow_clear)
{
    bool changed = false;
    ui.row({.pad = {6, 0}, .width = ui.avail().x, .height = cell_height}, [&](Ui& row) {
        if (link(row, "Hoy").clicked) {
            date = local_today();
            changed = true;
        }
        // Offered only while there is a date to remove.
        if (allow_clear && date)
            row.right_side([&](Ui& end) {
                if (link(end, "Quitar fecha").clicked) {
                    date.reset();
                    changed = true;
                }
            });
    });
    return changed;
}

} // namespace

// Returns true when a day, "Hoy" or "Quitar fecha" was clicked; leafing through months changes
// `month` but returns false.
bool calendar_popup(Ui& ui, Date& month, std::optional<Date>& date, bool allow_clear)
{
    // Must come first: the header and the grid work out their widths from this gap.
    ui.gap = {2, 2};
    calendar_header(ui, month);
    bool changed = calendar_day_grid(ui, month, date);
    ui.space(4);
    separator(ui);
    // `|=` runs the footer in any case; with `||` it would not be drawn in the frame of a click on
    // a day.
    changed |= calendar_footer(ui, date, allow_clear);
    return changed;
}

} // namespace tendora
