/// What lies above the screen: dialogs, floating windows, drop-downs.
#pragma once

#include "gui/text.h"

namespace tendora {

/// The paper of dialogs, floating windows and the first window of a day.
inline constexpr FrameStyle window_frame{
    .radius = 14, .pad = {18, 18}, .shadow_offset = {0, 8}, .blur = 28, .shadow = rgb(0, 0, 0, 40)};

struct ModalStyle {
    float width = 480;
    bool show_title = true;
};

/// A dialog in the middle of the window. What is below is dimmed and gets neither pointer nor keys. Drawn for as
/// long as it is called. One taller than the window scrolls.
void modal(Ui& ui, std::string_view title, const ModalStyle& style, Draw draw);
void modal(Ui& ui, std::string_view title, float width, Draw draw);

struct FloatingStyle {
    float width = 260;
    Vec at{};    ///< where it appears, until the user drags it; it never leaves the window
    Vec pivot{}; ///< the point of it that lies at `at`: {0, 0} its upper left corner, {1, 1} its lower right one
    bool movable = true;
    FrameStyle frame = window_frame;
};

/// A small window that blocks nothing. The user may drag it by any part that answers nothing itself.
void floating(Ui& ui, std::string_view name, const FloatingStyle& style, Draw draw);

/// Contents below (or above) the widget that opens them. Open it with `ui.context.toggle_popup(anchor.id)`; it
/// closes by itself on Escape and on a click elsewhere, and by `ui.context.close_popup()`. Returns whether it is
/// open.
bool drop_down(Ui& ui, const Response& anchor, float width, Draw draw);

/// Hangs a short notice below a rectangle, above everything else, for this pass. It takes no room and no clicks.
void note_below(Ui& ui, Rect rect, std::string_view text, Color color = color::red);

} // namespace tendora
