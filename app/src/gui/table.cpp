// Tables. Widths and heights come from the previous pass. A table too wide for its room gets smaller text, then its
// widest columns of text give way; where that is not enough, the scroll area around it shows the rest.
#include "gui/inside.h"

#include <cmath>
#include <numeric>
#include <utility>

namespace tendora {

namespace {

constexpr float least_column = 48; // a text is never cut narrower
constexpr float same = .5f;
constexpr float tolerated = 2; // a table that much too wide is left alone
constexpr float least_stretched = 120;
constexpr float stripe_margin = 6;
constexpr float stripe_radius = 4;
constexpr float least_size = 13; // points; no text gets smaller

float shrunk(float points, int by)
{
    return std::max(std::min(points, least_size), points - static_cast<float>(by));
}

using Table = Ui::Table;

float wanted_width(const Table::Column& column, std::size_t shrink)
{
    return std::ceil(std::max(column.fixed, column.text[shrink]));
}

float least_width(const Table::Column& column, std::size_t shrink)
{
    const float cut_text = std::min(column.text[shrink], least_column);
    return std::ceil(std::max({column.fixed, column.whole[shrink], cut_text}));
}

float total_width(const std::vector<float>& widths, float between)
{
    const auto gaps = static_cast<float>(widths.size()) - 1;
    return std::accumulate(widths.begin(), widths.end(), between * gaps);
}

/// The widest columns lose first, until all that may give way are equally wide.
void give_way(std::vector<float>& widths, const std::vector<float>& least, float room, float between)
{
    float low = 0;
    float high = *std::ranges::max_element(widths);
    const auto limited = [&](float limit) {
        std::vector<float> result;
        for (std::size_t i = 0; i < widths.size(); ++i)
            result.push_back(std::floor(std::min(widths[i], std::max(least[i], limit))));
        return result;
    };
    while (high - low > same) {
        const float limit = (low + high) / 2;
        (total_width(limited(limit), between) > room ? high : low) = limit;
    }
    widths = limited(low);
}

/// Text size and widths for the cells of this pass.
Table::Fit fit_columns(const Table& table, float room)
{
    const float between = table.style.between.x;
    Table::Fit fit;
    for (int shrink = 0; shrink < Table::text_steps; ++shrink) {
        fit = {{}, shrink};
        for (const Table::Column& column : table.columns)
            fit.widths.push_back(wanted_width(column, static_cast<std::size_t>(shrink)));
        const float left_over = room - total_width(fit.widths, between);
        if (left_over < -tolerated)
            continue;
        if (const std::size_t wide = table.style.stretch; wide < fit.widths.size())
            fit.widths[wide] += std::max(left_over, 0.f);
        return fit;
    }
    std::vector<float> least;
    for (const Table::Column& column : table.columns)
        least.push_back(least_width(column, static_cast<std::size_t>(fit.shrink)));
    if (total_width(least, between) <= room) // else one has to scroll anyway, and reads whole texts
        give_way(fit.widths, least, room, between);
    return fit;
}

bool is_tighter(const Table::Fit& a, const Table::Fit& b)
{
    if (a.shrink != b.shrink)
        return a.shrink > b.shrink;
    return total_width(a.widths, 0) < total_width(b.widths, 0);
}

/// Takes the new fit, and returns whether that changes anything. Cells whose size depends on that of their column
/// or of its text could make two fits take turns for ever: then the tighter one stays.
bool change_fit(Table& table, Table::Fit wanted)
{
    constexpr int enough_turns = 2;
    if (wanted == table.fit || wanted == table.refused) {
        table.turns = 0;
        return false;
    }
    table.refused.reset();
    if (wanted == table.former && ++table.turns >= enough_turns && !is_tighter(wanted, table.fit)) {
        table.refused = std::move(wanted);
        return false;
    }
    table.former = std::exchange(table.fit, std::move(wanted));
    return true;
}

/// Columns are as wide as the widest row that has been in sight, or they would jump while one scrolls.
void remember_widest(Table& table)
{
    table.seen.resize(table.columns.size());
    for (std::size_t i = 0; i < table.columns.size(); ++i) {
        Table::Column& now = table.columns[i];
        Table::Column& seen = table.seen[i];
        seen.fixed = now.fixed = std::max(now.fixed, seen.fixed);
        for (std::size_t size = 0; size < Table::text_steps; ++size) {
            seen.text[size] = now.text[size] = std::max(now.text[size], seen.text[size]);
            seen.whole[size] = now.whole[size] = std::max(now.whole[size], seen.whole[size]);
        }
    }
}

} // namespace

Rect Ui::table(int columns, Draw draw, std::source_location at)
{
    return table(columns, {}, draw, at);
}

Rect Ui::table(int columns, const TableStyle& style, Draw draw, std::source_location at)
{
    const WidgetId inner_id = child(at);
    Table& table = context.mem<Table>(inner_id);
    const auto count = static_cast<std::size_t>(columns);
    if (table.fit.widths.size() != count)
        table.fit.widths.assign(count, style.min_column);
    table.columns.assign(count, {.fixed = style.min_column});
    table.style = style;
    table.column = table.row = 0;
    table.uses_rows = false;

    const Vec corner = place({avail().x, 0}).min;
    table.left = corner.x;
    Ui ui = inner(inner_id, {corner, m_room.max}, Direction::cells);
    ui.gap = style.between;
    ui.m_table = &table;
    ui.m_lines = &table.heights;
    ui.m_least_line = style.row_height;
    draw(ui);
    if (table.column > 0)
        ui.end_row();
    table.heights.resize(table.row);
    if (table.uses_rows)
        remember_widest(table);
    else
        table.seen.clear();

    Table::Fit wanted = fit_columns(table, m_room.max.x - corner.x);
    if (wanted.shrink > 0 && !table.crowded) { // the smaller sizes have yet to be measured
        table.crowded = true;
        for (Table::Column& column : table.seen) {
            column.text = {column.text[0]};
            column.whole = {column.whole[0]};
        }
        context.draw_again();
    } else {
        if (change_fit(table, std::move(wanted)))
            context.draw_again();
        table.crowded = table.fit.shrink > 0;
    }

    const Rect covered{corner, {corner.x + total_width(table.fit.widths, style.between.x), ui.m_used.max.y}};
    commit(covered);
    return covered;
}

TextStyle Ui::in_cell(TextStyle style) const
{
    if (m_table)
        style.pt = shrunk(style.pt, m_table->fit.shrink);
    return style;
}

float Ui::cell_width() const
{
    return m_table && m_table->column < m_table->fit.widths.size() ? m_table->fit.widths[m_table->column]
                                                                   : avail().x;
}

Rect Ui::take_text(std::string_view text, const TextStyle& style, Vec more)
{
    Vec size = measure(text, in_cell(style)) + more;
    if (!m_table) {
        if (style.fit > 0)
            size.x = std::min({size.x, style.fit, avail().x});
        return take(size);
    }
    Table& table = *m_table;
    if (table.column >= table.columns.size())
        return take(size);
    Table::Column& column = table.columns[table.column];
    for (std::size_t shrink = 0; shrink < Table::text_steps; ++shrink) {
        TextStyle smaller = style;
        smaller.pt = shrunk(style.pt, static_cast<int>(shrink));
        const float width = table.crowded ? measure(text, smaller).x + more.x : size.x;
        column.text[shrink] = std::max(column.text[shrink], width);
        if (style.whole)
            column.whole[shrink] = std::max(column.whole[shrink], width);
    }
    const float room = table.fit.widths[table.column];
    size.x = std::min(size.x, room);
    Rect rect = place(size);
    if (style.right)
        rect = rect.moved({std::floor(room - size.x), 0});
    table.cell_is_text = true;
    commit(rect);
    return rect;
}

void Ui::commit_cell(Rect rect)
{
    Table& table = *m_table;
    m_tallest = std::max(m_tallest, rect.height());
    m_used.max = {std::max(m_used.max.x, rect.max.x),
                  std::max(m_used.max.y, m_next.y + std::max(m_tallest, m_least_line))};
    const bool is_text = std::exchange(table.cell_is_text, false);
    if (table.column >= table.columns.size())
        return;
    Table::Column& column = table.columns[table.column];
    if (!is_text) {
        const bool gives_way = table.column == table.style.stretch;
        column.fixed = std::max(column.fixed, gives_way ? std::min(rect.width(), least_stretched) : rect.width());
    }
    m_next.x += table.fit.widths[table.column] + gap.x;
    ++table.column;
}

void Ui::end_row()
{
    Table& table = *m_table;
    end_line();
    table.tallest = std::max(table.tallest, m_tallest);
    m_next = {table.left, m_next.y + std::max(m_tallest, m_least_line) + gap.y};
    m_tallest = 0;
    m_line_empty = true;
    table.column = 0;
    m_line = ++table.row;
}

Rect Ui::row_rect() const
{
    const Table& table = *m_table;
    const float right = std::max(m_room.max.x, table.left + total_width(table.fit.widths, gap.x));
    return {{table.left - stripe_margin, m_next.y - gap.y / 2},
            {right, m_next.y + std::max(known_line(), m_tallest) + gap.y / 2}};
}

/// Every other row lies on a faint stripe.
void Ui::paint_stripe()
{
    if (m_table->style.striped && m_table->row % 2 == 0 && known_line() > 0 && m_table->row > 0)
        fill(row_rect(), color::stripe, stripe_radius);
}

void Ui::rows(std::size_t count, FunctionRef<void(std::size_t)> draw_row)
{
    Table& table = *m_table;
    if (count == 0)
        return;
    if (table.row_count != count) // another list: its columns are measured anew
        table.seen.clear();
    table.row_count = count;
    table.uses_rows = true;

    const float top = m_next.y;
    const float step = table.row_height + gap.y;
    std::size_t first = 0;
    std::size_t last = 1; // until the height of a row is known
    if (table.row_height > 0) {
        const auto row_at = [&](float y) {
            return static_cast<std::size_t>(std::clamp((y - top) / step, 0.f, static_cast<float>(count - 1)));
        };
        const Rect seen = clip();
        first = row_at(seen.min.y);
        last = row_at(seen.max.y) + 1;
    }
    const std::size_t rows_above = table.row;
    std::vector<float>* const lines = std::exchange(m_lines, nullptr);
    const float least_line = std::exchange(m_least_line, std::max(m_least_line, table.row_height));
    table.tallest = 0;
    for (std::size_t i = first; i < last; ++i) {
        m_next = {table.left, top + static_cast<float>(i) * step};
        table.row = rows_above + i;
        draw_row(i);
    }
    // As high as the highest row that has been in sight: what can be seen depends on the height in turn.
    const bool is_known =
        std::exchange(table.row_shrink, table.fit.shrink) == table.fit.shrink && !table.seen.empty();
    const float seen_height = is_known ? table.row_height : 0;
    const float height = std::max({table.tallest, least_line, seen_height});
    if (std::abs(std::exchange(table.row_height, height) - height) > same)
        context.draw_again();
    m_lines = lines;
    m_least_line = least_line;
    m_line = table.row = rows_above;
    m_next = {table.left, top + static_cast<float>(count) * step};
    m_used.max.y = std::max(m_used.max.y, m_next.y - gap.y);
}

} // namespace tendora
