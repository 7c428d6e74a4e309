/// What pages of settings are made of.
#pragma once

#include "widgets/kit.h"

namespace tendora {

inline constexpr float setting_field_width = 110;

/// A caption as long as a sentence, and its small field at the right edge of the region. Where room is short, its
/// closing parentheses get a line of their own.
void setting_row(Ui& ui, std::string_view caption, Draw field);

/// `radio_buttons` with long labels: one below the other.
std::optional<int> radio_list(Ui& ui, int selected, std::span<const std::string_view> labels);

/// Cuts a row off the bottom of the region, for the main button of a page: it stays in sight while the rest
/// scrolls.
void bottom_bar(Ui& ui, Draw draw);

/// Shows where a file can be dropped. What it holds is centred.
void drop_zone(Ui& ui, Draw draw);

/// A wheel that turns for as long as it is drawn. It takes no room.
void paint_spinner(Ui& ui, Vec center, Color ink);

/// That wheel and what is being waited for.
void busy_note(Ui& ui, std::string_view text);

} // namespace tendora
