/// The four-function calculator behind the on-screen keys.
#pragma once

#include "gui/ui.h"

#include <optional>
#include <string>
#include <string_view>

namespace tendora {

struct Calculator {
    std::string display = "0"; ///< the number being typed, or the last result
    std::optional<double> accumulator;
    std::optional<char> pending; ///< one of + - * /
    bool fresh = false;          ///< the next digit starts a new number

    bool operator==(const Calculator&) const = default;
};

void calc_press_key(Calculator& calculator, std::string_view key); ///< "7", "÷", "Borrar" … as the keys say

/// One typed character; what a calculator has no use for is ignored.
void calc_type(Calculator& calculator, char32_t character);
void calc_evaluate(Calculator& calculator);
void calc_backspace(Calculator& calculator);

std::string calc_pending_text(const Calculator& calculator);               ///< "12.5 ×"
std::optional<std::string> calc_amount_text(const Calculator& calculator); ///< the display as an amount above zero

/// Two lines at the right edge: what is pending, and the number in large letters.
void draw_calc_display(Ui& ui, const Calculator& calculator);

} // namespace tendora
