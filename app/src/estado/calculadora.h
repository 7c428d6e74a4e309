/// What the calculator's window remembers.
#pragma once

#include "gui/geometry.h"
#include "widgets/calculadora.h"

namespace tendora {

struct CalculatorWindow {
    bool open = false;
    Calculator calculator;
    Vec position;                ///< whoever opens it says where
    bool above_position = false; ///< `position` is its lower left corner; else its upper right one
};

} // namespace tendora
