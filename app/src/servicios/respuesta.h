/// How a dialog asks: its question in large letters, two buttons at its end, and the keys that stand for them.
#pragma once

#include "gui/ui.h"

#include <string_view>

namespace tendora {

/// For windows whose question says what they are about: the title stays small.
void draw_question(Ui& ui, std::string_view title, std::string_view question);

enum class Answer { None, Yes, No };

/// Side by side, apart from what is above: `yes` is the main button, `no` the quiet one. "(Enter)" or "(Esc)" at
/// the end of a label makes that key answer too, once: held down, or meant for a dialog above, it does not.
Answer answer_buttons(Ui& ui, std::string_view yes, std::string_view no, bool yes_enabled = true);

} // namespace tendora
