/// How many pieces: "−", the number, "+".
#pragma once

#include "gui/ui.h"

#include <cstdint>

namespace tendora {

/// Returns -1 or +1 for a click on either end, else 0; the limits are the caller's. Quick clicks all count. It is
/// that high, and about three times as wide.
int draw_quantity_stepper_row(Ui& ui, std::int64_t quantity, float height = 42,
                              std::source_location at = std::source_location::current());

} // namespace tendora
