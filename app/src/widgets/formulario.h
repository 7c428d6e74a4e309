/// Forms: captions on the left, and their fields in one line on the right.
#pragma once

#include "gui/ui.h"

#include <string_view>

namespace tendora {

struct FormRow {
    std::string_view note{}; ///< small and grey, beside the field or under it
    float pt = 17;           ///< of the caption
    float caption_width = 0; ///< 0: as the longest one. For forms in several cards that are to stand in line
};

/// All form rows of one region (a card, a dialog, a column) give their captions the same width. `field` gets a row
/// that breaks: a field of width 0 fills it, a wider one than there is room for gets narrower.
void form_row(Ui& ui, std::string_view caption, Draw field);
void form_row(Ui& ui, std::string_view caption, const FormRow& style, Draw field);

} // namespace tendora
