/*
 * Small drawing helpers that give warnings, form rows and table headings the same look in
 * different windows.
 */
#include "servicios/aspecto.h"

#include <algorithm>

namespace tendora {

void caution_text(Ui& ui, std::string_view text)
{
    label_wrapped(ui, text, {.semi = true, .color = caution});
}

void form_row(Ui& table, std::string_view caption, const TextStyle& style, Draw draw_field)
{
    label(table, caption, style);
    draw_field(table);
    table.end_row();
}

void heading_row(Ui& table, std::span<const std::string_view> labels, std::initializer_list<std::size_t> right)
{
    // `right` holds positions counted from zero: {1, 2} puts the second and third labels at the
    // right edge.
    for (std::size_t i = 0; i < labels.size(); ++i)
        label(table, labels[i],
              {.semi = true,
               .color = color::muted,
               .whole = true,
               .right = std::ranges::find(right, i) != right.end()});
    table.end_row();
}

} // namespace tendora
