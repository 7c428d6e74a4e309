/// How both forms of this screen are laid out.
#pragma once

#include "gui/ui.h"

#include <cmath>

namespace tendora {

/// Captions on the left, fields on the right: the edges of both forms stand in line.
struct FormLayout {
    TableStyle table;
    TextStyle caption;
    float field_width = 0;
};

inline FormLayout form_layout(const Ui& card)
{
    constexpr float gap = 10;
    constexpr float wide_form = 320;
    const bool is_wide = card.avail().x >= wide_form;
    const float captions = is_wide ? 140 : 122;
    return {.table = {.between = {gap, gap}, .min_column = captions},
            .caption = {.pt = is_wide ? 16.f : 14.f, .whole = true},
            .field_width = std::floor(card.avail().x - captions - gap)};
}

} // namespace tendora
