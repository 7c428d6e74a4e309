/// What stands in the bars around the screens.
#pragma once

#include "widgets/kit.h"

namespace tendora {

inline constexpr float bar_button_height = 38;

struct BarButton {
    ButtonLook look = look::secondary;
    std::string_view name{}; ///< for tests, where it is not the text
    bool semi = false;
    bool enabled = true;
    float min_width = 0;
};

/// For the dark top bar, as high as the icons beside it.
Response bar_button(Ui& ui, std::string_view text, const BarButton& button);
float bar_button_width(const Ui& ui, std::string_view text, const BarButton& button);

/// A coloured strip cut off the top of the region, with a button at its end. Returns whether that was clicked.
bool banner(Ui& ui, std::string_view text, ButtonLook look, std::string_view button);

/// A yellow pill with a number; `right` is the middle of its right edge. It takes no room.
void count_badge(Ui& ui, Vec right, std::size_t count);

} // namespace tendora
