/*
 * Builds the windows and button pairs with which the program asks something. The functions keep no
 * state: a click or key becomes an Answer or a bool in the same picture, and the caller holds what
 * must last, such as whether a window is open or a deletion is being asked about. Both ways of
 * deleting run on the caller's asking flag, which swaps the button for the question and back.
 */
#include "widgets/dialogo.h"

#include <cmath>

namespace tendora {

void draw_question(Ui& ui, std::string_view title, std::string_view question)
{
    label(ui, title, {.pt = 15, .semi = true, .color = color::muted});
    label_wrapped(ui, question, {.pt = 24, .semi = true});
}

bool closable_modal(Ui& ui, std::string_view title, float width, Draw draw)
{
    bool closed = false;
    // The title is not shown by the modal because the row below draws it, next to the closing
    // button.
    modal(ui, title, {.width = width, .show_title = false}, [&](Ui& body) {
        body.row([&](Ui& top) {
            top.right_side(
                [&](Ui& end) { closed = small_icon_button(end, icon::close, "Cerrar la ventana").clicked; });
            label(top, title, {.pt = 24, .semi = true});
        });
        draw(body);
        // Asked after the contents are drawn, so that a field or question inside can use Escape
        // first without closing the window.
        closed = closed || body.key(Key::esc);
    });
    return !closed;
}

Answer answer_buttons(Ui& ui, std::string_view yes, std::string_view no, bool yes_enabled, ButtonLook yes_look,
                      float height)
{
    Answer answer = Answer::None;
    ui.space(8);
    ui.columns(2, [&](int column, Ui& side) {
        const bool is_yes = column == 0;
        if (action_button(side, is_yes ? yes : no, is_yes ? yes_look : look::secondary, 0, height,
                          !is_yes || yes_enabled)
                .clicked)
            answer = is_yes ? Answer::Yes : Answer::No;
    });
    // yes_enabled is tested before the key, so an Enter that cannot answer is not taken from
    // others.
    if (yes.ends_with("(Enter)") && yes_enabled && ui.key(Key::enter))
        return Answer::Yes;
    if (no.ends_with("(Esc)") && ui.key(Key::esc))
        return Answer::No;
    return answer;
}

Answer form_buttons(Ui& ui, std::string_view yes, float yes_width, std::string_view no, float no_width)
{
    Answer answer = Answer::None;
    ui.row({.wrap = true}, [&](Ui& row) {
        if (action_button(row, yes, look::primary, yes_width).clicked)
            answer = Answer::Yes;
        const float snug = row.measure(no, {.pt = 18}).x + 24; // a little narrower is better than a second line
        // With no_width 110 and a snug width of 74, 95 left in the row gives a button of 95. If
        // only 60 are left it stays at 74 and wraps onto the next line.
        if (action_button(row, no, look::secondary, std::min(no_width, std::max(row.avail().x, snug))).clicked)
            answer = Answer::No;
    });
    return answer;
}

void verdict_line(Ui& ui, std::string_view text, const TextStyle& style)
{
    ui.row({.height = 46}, [&](Ui& row) { label_wrapped(row, text, style); });
}

Answer save_close_buttons(Ui& ui)
{
    return form_buttons(ui, "Guardar", 140, "Cerrar", 110);
}

Answer inline_question(Ui& ui, std::string_view question, const InlineQuestion& buttons)
{
    return inline_question(ui, question, buttons, [](Ui&) {});
}

Answer inline_question(Ui& ui, std::string_view question, const InlineQuestion& buttons, Draw between)
{
    Answer answer = Answer::None;
    const Rect asked = ui.column({.gap = Vec{10, 8}}, [&](Ui& column) {
        label_wrapped(column, question, {.semi = true, .color = buttons.ink});
        between(column);
        column.row({.wrap = true}, [&](Ui& row) {
            // Rounded down so that both halves and the gap fit: of 301 with a gap of 10 each gets
            // 145. Anything wider would wrap the second button.
            const float half = std::floor((row.avail().x - row.gap.x) / 2);
            if (action_button(row, buttons.yes, buttons.look, buttons.halves ? half : buttons.yes_width, 44,
                              buttons.yes_enabled)
                    .clicked)
                answer = Answer::Yes;
            const float no_width = std::max(90.f, row.measure(buttons.no, {.pt = 18}).x + 32);
            if (action_button(row, buttons.no, look::secondary, buttons.halves ? half : no_width).clicked)
                answer = Answer::No;
        });
    });
    // Comes after the column because its rectangle is known only then. The question tells a new
    // appearance from one already shown.
    ui.reveal_when_new(asked, question);
    return answer;
}

bool delete_button(Ui& ui, std::string_view label, std::string_view question, bool& asking, ButtonLook look,
                   float width, Color ink)
{
    if (!asking) {
        // The question takes the button's place from the next picture on, so one click cannot both
        // ask and confirm.
        asking = action_button(ui, label, look, width).clicked;
        return false;
    }
    const Answer answer = inline_question(ui, question, {.ink = ink});
    asking = answer == Answer::None;
    return answer == Answer::Yes;
}

bool delete_in_row(Ui& row, bool& asking, RowButtons size)
{
    bool confirmed = false;
    row.row({.gap = Vec{6, 0}}, [&](Ui& cell) {
        // As a default argument, current() yields the place of each call. Without it the three
        // buttons would all carry the one location inside this lambda.
        const auto pressed = [&](std::string_view text, ButtonLook look, float width,
                                 std::source_location at = std::source_location::current()) {
            // width applies to the whole size alone; small buttons get the same 60 whatever is
            // passed.
            return size == RowButtons::whole ? action_button(cell, text, look, width, 44, true, at).clicked
                                             : small_button(cell, text, look, 60, true, at).clicked;
        };
        if (!asking) {
            asking = pressed("Borrar", look::secondary, 90);
            return;
        }
        confirmed = pressed("Sí, borrar", look::danger, 110);
        // pressed stands before the && so that "No" is drawn even in the picture in which the
        // deletion is confirmed.
        asking = !pressed("No", look::secondary, 60) && !confirmed;
    });
    return confirmed;
}

bool dialog_window(Ui& ui, std::string_view title, float width, FunctionRef<bool(Ui&)> draw_body)
{
    bool stays = true;
    modal(ui, title, width, [&](Ui& body) { stays = draw_body(body); });
    return stays;
}

} // namespace tendora
