/// The text field, which every special one (money, phones, PINs) is built from.
#pragma once

#include "gui/region.h"

#include <functional>

namespace tendora {

/// Looks at the whole text after every change. Nothing: it may stay as typed. A text: that is what remains, and
/// something was refused.
using FieldFilter = std::function<std::optional<std::string>(std::string_view typed)>;

struct FieldOptions {
    float width = 200; ///< 0: all the room there is; in a table, its column
    float pt = 17;
    int rows = 1;               ///< more: a text of several lines, in which Enter starts a new one
    std::size_t max_length = 0; ///< in characters; 0: any
    bool password = false;
    bool focus = false;       ///< takes the focus whenever nothing else has it
    bool select_all = false;  ///< selects the text when it gets the focus, so that typing replaces it
    bool submits = false;     ///< Enter belongs to this field (`Response::submitted`), not to its dialog's `ui.key`
    bool shares_undo = false; ///< while it is empty, Ctrl+Z belongs to the screen
    std::string_view hint{};  ///< shown while it is empty
    std::string_view warning{}; ///< hangs below the field for 3 s after the filter refused something
    FieldFilter filter{};
    std::string_view name{}; ///< what the field is for, as tests find it
    bool invalid = false;    ///< red border
};

/// Enter that nobody else answers takes the focus away, so `lost_focus` is the moment to save what was typed.
Response text_field(Ui& ui, std::string& text, const FieldOptions& options = {},
                    std::source_location at = std::source_location::current());

} // namespace tendora
