/// What the calculator's window remembers.
#pragma once

#include "gui/geometry.h"
#include "widgets/calculadora.h"
#include "widgets/escaner.h"

namespace tendora {

struct CalculatorWindow {
    bool open = false;
    Calculator calculator;
    Burst typed;
    Calculator before_burst;
    Vec position;                ///< whoever opens it says where
    bool above_position = false; ///< `position` is its lower left corner; else its upper right one
};

} // namespace tendora
