/*
 * Draws what a dialog asks with, a small title over a large question, and turns clicks on two
 * buttons and the keys named in their labels into one `Answer`.
 */
#include "servicios/respuesta.h"

#include "widgets/kit.h"

namespace tendora {

void draw_question(Ui& ui, std::string_view title, std::string_view question)
{
    label(ui, title, {.pt = 15, .semi = true, .color = color::muted});
    label(ui, question, {.pt = 24, .semi = true, .fit = to_the_edge});
}

Answer answer_buttons(Ui& ui, std::string_view yes, std::string_view no, bool yes_enabled)
{
    Answer answer = Answer::None;
    ui.space(8);
    ui.columns(2, [&](int column, Ui& side) {
        const bool is_yes = column == 0;
        if (action_button(side, is_yes ? yes : no, is_yes ? look::primary : look::secondary, 0, 44,
                          !is_yes || yes_enabled)
                .clicked)
            answer = is_yes ? Answer::Yes : Answer::No;
    });
    // Enter checks `yes_enabled` too; otherwise it would give the answer that the disabled button
    // refuses.
    if (yes.ends_with("(Enter)") && yes_enabled && ui.key(Key::enter))
        return Answer::Yes;
    if (no.ends_with("(Esc)") && ui.key(Key::esc))
        return Answer::No;
    return answer;
}

} // namespace tendora
