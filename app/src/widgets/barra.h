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

/// For what comes and goes by itself above the screen, and so moves it: `wanted`, but as long as somebody is at
/// work what stood there before. A click on its way would hit what has come under the pointer.
template <class T>
const T& hold_still(Ui& ui, T wanted, std::source_location at = std::source_location::current())
{
    constexpr double rest = 2; // seconds without a touch
    T& shown = ui.context.mem<T>(ui.child(at));
    if (shown == wanted)
        return shown;
    const double left = ui.context.last_input() + rest - ui.context.now();
    if (left > 0)
        ui.context.repaint_after(left);
    else
        shown = std::move(wanted);
    return shown;
}

/// A yellow pill with a number; `right` is the middle of its right edge. It takes no room.
void count_badge(Ui& ui, Vec right, std::size_t count);

} // namespace tendora
