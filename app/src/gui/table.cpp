// Tables. Widths and heights come from the previous pass. In a table too wide for its room the widest columns of
// text give way; where that is not enough, the scroll area around it shows the rest.
#include "gui/inside.h"

#include <cmath>
#include <numeric>
#include <utility>

namespace tendora {

namespace {

constexpr float least_column = 48;    // a text is never cut narrower
constexpr float readable_column = 72; // and no narrower than this while the columns can move closer
constexpr float whole_name = 160;     // is worth a little less room between the columns
constexpr float least_between = 8;
constexpr float close_between = 12;
constexpr float widest_between = 32; // beside a column that stretches
constexpr float same = .5f;
constexpr float least_stretched = 120;
constexpr float least_size = 13; // points; no text gets smaller

using Table = Ui::Table;

/// The column that stretches holds what matters most: its texts may be twice as long as the others'.
float column_width(const Table& table, std::size_t i, float longest_text)
{
    const float share = i == table.style.stretch ? 2 : 1;
    const Table::Column& column = table.columns[i];
    const float text = std::min(column.text / share, longest_text) * share;
    return std::ceil(std::max({column.fixed, std::min(column.text, least_column), text}));
}

float gaps_of(const Table& table)
{
    return static_cast<float>(table.columns.size()) - 1;
}

/// Of the columns alone, with their texts cut at that width.
float width_when_cut(const Table& table, float longest_text)
{
    float width = 0;
    for (std::size_t i = 0; i < table.columns.size(); ++i)
        width += column_width(table, i, longest_text);
    return width;
}

float total_width(const Table::Fit& fit)
{
    const auto gaps = static_cast<float>(fit.widths.size()) - 1;
    return std::accumulate(fit.widths.begin(), fit.widths.end(), fit.between * gaps);
}

/// The widest columns lose first, until all that may give way are equally wide.
float longest_text_for(const Table& table, float room)
{
    if (width_when_cut(table, to_the_edge) <= room)
        return to_the_edge;
    float low = 0;
    float high = room;
    while (high - low > same) {
        const float middle = (low + high) / 2;
        (width_when_cut(table, middle) > room ? high : low) = middle;
    }
    return low;
}

void share_left_over(const Table& table, Table::Fit& fit, float room)
{
    const TableStyle& style = table.style;
    const bool stretches = style.stretch < fit.widths.size();
    const auto left_over = [&] { return std::max(room - total_width(fit), 0.f); };
    if (style.spread && fit.widths.size() > 1) {
        const bool ends_at_edge = style.right >> (fit.widths.size() - 1) & 1;
        fit.between += std::floor(left_over() / (gaps_of(table) + (ends_at_edge ? 0 : .5f)));
        if (stretches)
            fit.between = std::min(fit.between, widest_between);
    }
    if (stretches || style.spread)
        fit.widths[stretches ? style.stretch : fit.widths.size() - 1] += std::floor(left_over());
}

/// Widths for the cells of this pass.
Table::Fit fit_columns(const Table& table, float room)
{
    const float gaps = gaps_of(table);
    Table::Fit fit{.widths = {}, .between = table.style.between.x};
    const auto move_closer = [&](float longest_text, float least) {
        if (gaps > 0 && fit.between > least)
            fit.between =
                std::clamp(std::floor((room - width_when_cut(table, longest_text)) / gaps), least, fit.between);
    };
    move_closer(whole_name, close_between);
    move_closer(readable_column, least_between);
    const float longest_text = longest_text_for(table, room - gaps * fit.between);
    for (std::size_t i = 0; i < table.columns.size(); ++i)
        fit.widths.push_back(column_width(table, i, longest_text));
    share_left_over(table, fit, room);
    return fit;
}

/// Takes the new fit, and returns whether that changes anything. Cells whose size depends on that of their column
/// could make two fits take turns for ever: then the tighter one stays. Only turns taken by themselves tell that: a
/// click that moves a question from one row to another also makes its column narrow for one pass, and wide again.
bool change_fit(Table& table, Table::Fit wanted, bool by_itself)
{
    constexpr int enough_turns = 3;
    if (wanted == table.fit || wanted == table.refused) {
        table.turns = 0;
        return false;
    }
    table.refused.reset();
    const bool takes_turns = by_itself && wanted == table.former;
    if (takes_turns && ++table.turns >= enough_turns && total_width(wanted) >= total_width(table.fit)) {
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
        seen.text = now.text = std::max(now.text, seen.text);
    }
}

/// What a click opens beside the table can make the rows above higher: the clicked one stays where it was, and in
/// sight.
void hold_clicked_row(Context::Inside& in, Table& table, Rect row, Rect seen)
{
    const Context::Inside::Pointer& pointer = in.pointer;
    if (pointer.released && pointer.window == in.window && row.common(seen).contains(pointer.at))
        table.clicked = {in.pictures, table.row, row.min.y};
    if (table.clicked.picture != in.pictures || table.clicked.row != table.row)
        return;
    const float moved = row.min.y - table.clicked.top;
    in.pushed_down = moved > 0 ? std::clamp(row.min.y - seen.min.y, 0.f, moved) : moved;
}

} // namespace

Rect Ui::table(int columns, const TableStyle& style, Draw draw, std::source_location at)
{
    const WidgetId inner_id = child(at);
    Table& table = context.mem<Table>(inner_id);
    const auto count = static_cast<std::size_t>(columns);
    if (table.fit.widths.size() != count)
        table.fit = {std::vector(count, style.min_column), style.between.x};
    table.columns.assign(count, {.fixed = style.min_column});
    if (table.style.smaller != style.smaller || table.seen.size() != count)
        table.seen.clear();
    table.style = style;
    table.column = table.row = 0;
    table.uses_rows = false;

    const Vec corner = place({avail().x, 0}).min;
    table.left = corner.x + style.margin;
    Ui ui = inner(inner_id, {corner, m_room.max}, Direction::cells);
    ui.gap = style.between;
    ui.m_next.x = table.left;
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

    const bool by_itself = context.inside().restless > 0; // else this pass may have brought a click
    if (change_fit(table, fit_columns(table, m_room.max.x - corner.x - 2 * style.margin), by_itself))
        context.draw_again();

    const Rect covered{corner, {table.left + total_width(table.fit) + style.margin, ui.m_used.max.y}};
    table.height = covered.height();
    commit(covered);
    return covered;
}

TextStyle Ui::in_cell(TextStyle style) const
{
    if (m_table)
        style.pt = std::max(std::min(style.pt, least_size), style.pt - m_table->style.smaller);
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
        else if (!style.whole)
            size.x = std::min(size.x, widest_item());
        return take(size);
    }
    Table& table = *m_table;
    if (table.column >= table.columns.size())
        return take(size);
    Table::Column& column = table.columns[table.column];
    float& widest = style.whole || table.says(table.style.whole) ? column.fixed : column.text;
    widest = std::max(widest, style.fit > 0 ? std::min(size.x, style.fit) : size.x);
    const float room = table.fit.widths[table.column];
    size.x = std::min(size.x, room);
    Rect rect = place(size);
    if (style.right && !table.says(table.style.right))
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
    m_next.x += table.fit.widths[table.column] + table.fit.between;
    ++table.column;
}

void Ui::begin_row(std::uint64_t key)
{
    m_table->row_key = key;
}

void Ui::end_row()
{
    Table& table = *m_table;
    hold_clicked_row(context.inside(), table, row_rect(), clip());
    end_line();
    table.tallest = std::max(table.tallest, m_tallest);
    m_next = {table.left, m_next.y + std::max(m_tallest, m_least_line) + gap.y};
    m_tallest = 0;
    m_line_empty = true;
    table.column = 0;
    table.row_key = 0;
    m_line = ++table.row;
}

Rect Ui::row_rect() const
{
    const Table& table = *m_table;
    const float margin = table.style.margin;
    const float right = std::max(m_room.max.x, table.left + total_width(table.fit) + margin);
    return {{table.left - margin, m_next.y - gap.y / 2},
            {right, m_next.y + std::max(known_line(), m_tallest) + gap.y / 2}};
}

void Ui::head_and_body(Draw head, Draw body)
{
    const float head_line = m_table->style.head_height > 0 ? m_table->style.head_height : m_least_line;
    const float least_line = std::exchange(m_least_line, head_line);
    const Rect seen = clip();
    const float top = m_next.y;
    const float lowest = std::max(top, top + m_table->height - known_line());
    const float shift = std::clamp(std::round(seen.min.y), top, lowest) - top;
    m_next.y += shift;
    std::optional<Rect>& revealed = context.inside().revealed;
    const std::optional<Rect> revealed_above = revealed;
    head(*this);
    end_row();
    m_least_line = least_line;
    // Where the table's end leaves the head no room, only its own place can show it.
    if (revealed != revealed_above && revealed && (revealed->min.y < seen.min.y || revealed->max.y > seen.max.y))
        revealed = revealed->moved({0, -shift});
    const float below_head = m_next.y - gap.y / 2;
    m_next.y -= shift;
    m_used.max.y = m_next.y - gap.y;
    const float head_height = m_next.y - top;

    const std::optional<Rect> revealed_before = revealed;
    const Clip cut(context, {{seen.min.x, below_head}, {seen.max.x, std::max(seen.max.y, below_head)}});
    body(*this);
    if (revealed != revealed_before && revealed)
        revealed->min.y -= head_height;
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

    // A row that has not been in sight yet counts as one of the lowest. Those above the view keep the height that
    // they had in it, or the ones in sight would move when the columns change.
    const Rect seen = clip();
    const std::size_t rows_above = table.row;
    table.heights.resize(rows_above + count);
    std::vector<float>* const lines = std::exchange(m_lines, nullptr);
    const float least_line = m_least_line;
    for (std::size_t i = 0; i < count; ++i) {
        float& height = table.heights[rows_above + i];
        const float known = std::max(height, least_line);
        const float below = m_next.y + known + gap.y;
        const bool in_sight = (m_next.y <= seen.max.y || i == 0) && (below > seen.min.y || i + 1 == count);
        table.row = rows_above + i;
        if (!in_sight) {
            hold_clicked_row(context.inside(), table, row_rect(), seen);
            m_next.y = below;
            continue;
        }
        m_least_line = known;
        table.tallest = 0;
        draw_row(i);
        height = table.tallest;
        if (std::abs(std::max(height, least_line) - known) > same)
            context.draw_again();
    }
    m_lines = lines;
    m_least_line = least_line;
    m_line = table.row = rows_above + count;
    m_used.max.y = std::max(m_used.max.y, m_next.y - gap.y);
}

} // namespace tendora
