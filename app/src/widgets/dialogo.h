/// How the program asks, in a dialog (`modal`) or in the middle of a card: the question, and the buttons that
/// answer.
#pragma once

#include "widgets/kit.h"

#include <string_view>

namespace tendora {

/// For windows whose question says what they are about: the title stays small.
void draw_question(Ui& ui, std::string_view title, std::string_view question);

/// A `modal` with a button in its corner that closes it, as Escape does. Returns whether it stays open.
bool closable_modal(Ui& ui, std::string_view title, float width, Draw draw);

enum class Answer { None, Yes, No };

/// Side by side, apart from what is above: `yes` is the main button, `no` the quiet one. "(Enter)" or "(Esc)" at
/// the end of a label makes that key answer too, once: held down, or meant for a dialog above, it does not.
Answer answer_buttons(Ui& ui, std::string_view yes, std::string_view no, bool yes_enabled = true,
                      ButtonLook yes_look = look::primary, float height = 44);

/// What the amounts typed above come to, or in red why they won't do. Always equally high, so that the dialog
/// stands still under the typing.
void verdict_line(Ui& ui, std::string_view text, const TextStyle& style = {.semi = true, .color = color::red});

/// At the end of a form: the main button and the quiet one, each of its own width.
Answer form_buttons(Ui& ui, std::string_view yes, float yes_width, std::string_view no, float no_width);

/// "Guardar" (yes) and "Cerrar" (no), at the end of an editor.
Answer save_close_buttons(Ui& ui);

struct InlineQuestion {
    std::string_view yes = "Sí, borrar";
    std::string_view no = "No";
    ButtonLook look = look::danger;
    float yes_width = 140;
    bool yes_enabled = true;
    bool halves = false; ///< the two buttons share the row
    Color ink = color::caution;
};

/// A question in amber and its two buttons, within a card. Scrolls into view when it appears. `between` adds what
/// the answer needs, such as a reason.
Answer inline_question(Ui& ui, std::string_view question, const InlineQuestion& buttons = {});
Answer inline_question(Ui& ui, std::string_view question, const InlineQuestion& buttons, Draw between);

/// Deleting takes two clicks: the button, and "Sí, borrar" under the question that takes its place while
/// `asking`. Returns whether the second one was made; either answer ends the asking.
bool delete_button(Ui& ui, std::string_view label, std::string_view question, bool& asking,
                   ButtonLook look = look::danger, float width = 200, Color ink = color::caution);

/// `whole` for the rows of a roomy table.
enum class RowButtons { small, whole };

/// The same in a table's cell.
bool delete_in_row(Ui& row, bool& asking, RowButtons size);

/// For the row `key`; `asked` holds the one row that is being asked about.
template <class Key>
bool delete_in_row(Ui& row, std::optional<Key>& asked, const Key& key, RowButtons size = RowButtons::small)
{
    bool asking = asked == key;
    const bool confirmed = delete_in_row(row, asking, size);
    if (asking)
        asked = key;
    else if (asked == key)
        asked.reset();
    return confirmed;
}

/// The window of a dialog whose contents decide when it closes: returns what `draw_body` does, whether it stays.
bool dialog_window(Ui& ui, std::string_view title, float width, FunctionRef<bool(Ui&)> draw_body);

} // namespace tendora
