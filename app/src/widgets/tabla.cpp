#include "widgets/tabla.h"

#include "comun/texto.h"
#include "widgets/kit.h"

namespace tendora {

namespace {

char32_t without_accent(char32_t character)
{
    switch (character) {
    case U'á':
    case U'à':
    case U'ä':
        return U'a';
    case U'é':
    case U'è':
    case U'ë':
        return U'e';
    case U'í':
    case U'ì':
    case U'ï':
        return U'i';
    case U'ó':
    case U'ò':
    case U'ö':
        return U'o';
    case U'ú':
    case U'ù':
    case U'ü':
        return U'u';
    default:
        return character;
    }
}

void draw_arrow(Ui& ui, Vec center, bool down, Color color)
{
    const float base = down ? -3 : 3;
    const float tip = down ? 4 : -4;
    ui.fill_triangle(center + Vec{-5, base}, center + Vec{5, base}, center + Vec{0, tip}, color);
}

} // namespace

std::string sort_text_key(std::string_view text)
{
    const std::string lower = to_lower(trim(text));
    std::string key;
    key.reserve(lower.size());
    for (std::size_t position = 0; position < lower.size();)
        append_character(key, without_accent(next_character(lower, position)));
    return key;
}

void list_header(Ui& ui, std::string_view title, std::string_view summary)
{
    list_header(ui, title, summary, [](Ui&) {});
}

void list_header(Ui& ui, std::string_view title, std::string_view summary, Draw tools)
{
    ui.row({.height = 44, .wrap = true}, [&](Ui& row) {
        label(row, title, {.pt = 26, .semi = true});
        row.space(4);
        muted_label(row, summary);
        row.right_side(tools);
    });
    ui.space(4);
}

void sortable_table(Ui& table, SortState& state, std::span<const std::string_view> labels,
                    std::initializer_list<int> right)
{
    constexpr float arrow_width = 10;
    constexpr float arrow_gap = 4;
    for (int column = 0; column < std::ssize(labels); ++column) {
        const std::string_view text = labels[static_cast<std::size_t>(column)];
        if (text.empty()) {
            table.take({});
            continue;
        }
        const bool active = state.column == column;
        const TextStyle style{.semi = true,
                              .color = active ? color::primary : color::muted,
                              .whole = true,
                              .right = std::ranges::find(right, column) != right.end()};
        const Rect rect = table.take_text(text, style, {arrow_gap + arrow_width, 0});
        const Response heading = table.sense(rect, table.child(static_cast<std::uint64_t>(column)));
        table.paint_text(rect.min, text, table.in_cell(style));
        draw_arrow(table, {rect.max.x - arrow_width / 2, rect.center().y + 1}, active && state.descending,
                   active ? color::primary : color::border);
        table.hint(heading, "Ordenar");
        table.report(DrawnKind::button, text, heading, true, active);
        if (heading.clicked)
            state = {column, active && !state.descending};
    }
    table.end_row();
}

} // namespace tendora
