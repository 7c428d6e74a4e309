/// Texts, links and frames.
#pragma once

#include "gui/region.h"

namespace tendora {

Response label(Ui& ui, std::string_view text, const TextStyle& style = {});
/// The same in a rectangle that was taken for it.
void label_in(Ui& ui, Rect rect, std::string_view text, const TextStyle& style = {});
/// Breaks into lines at the region's width.
Response label_wrapped(Ui& ui, std::string_view text, const TextStyle& style = {});
Response link(Ui& ui, std::string_view text, const TextStyle& style = {.color = color::primary});

/// Shows a text while the pointer rests on something that answers nothing itself.
void hover_text(Ui& ui, Rect rect, std::string_view text);

/// A thin line across the region; in a row, an upright one.
void separator(Ui& ui, float spacing = 6);

/// An icon (see `icon` in plataforma/fuentes.h) as text. With a text: the icon, three spaces and the text. Without
/// the icon font: the text alone.
std::string icon_text(const Ui& ui, char32_t icon, std::string_view text = {});
bool icons_available(const Ui& ui);

struct FrameStyle {
    Color fill = color::white;
    Color line = color::border;
    float radius = 12;
    Vec pad{16, 16};
    Vec shadow_offset{0, 1};
    float blur = 4;
    Color shadow = rgb(0, 0, 0, 10);
    bool clickable = false;               ///< answers as a whole; buttons in it keep their own clicks
    Color hover_fill = color::light_blue; ///< clickable ones, under the pointer
};

/// A background that fits its contents. Frames may lie in frames.
Response framed(Ui& ui, const FrameStyle& style, Draw draw,
                std::source_location at = std::source_location::current());

} // namespace tendora
