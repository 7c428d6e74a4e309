/// What the rooms draw alike, beyond the kit.
#pragma once

#include "gui/ui.h"

#include <initializer_list>
#include <span>
#include <string_view>

namespace tendora {

inline constexpr Color caution = rgb(150, 85, 0); ///< asks for attention without being an error

void caution_text(Ui& ui, std::string_view text);

/// One row of a form, which is a table of two columns: a caption, and the field that it names.
void form_row(Ui& table, std::string_view caption, const TextStyle& style, Draw draw_field);

/// The first row of a table that cannot be sorted. `right`: the columns whose cells stand at the right edge.
void heading_row(Ui& table, std::span<const std::string_view> labels,
                 std::initializer_list<std::size_t> right = {});

} // namespace tendora
