/// What one picks from at the counter: the catalogue's tiles, and the rows of a short list of names.
#pragma once

#include "gui/ui.h"

#include <string>
#include <string_view>
#include <vector>

namespace tendora {

/// A tile's name on up to three lines of that width. What doesn't fit into the last one is cut there.
std::vector<std::string> break_name(const Ui& ui, std::string_view name, const TextStyle& style, float width);

/// A name in letters of size `pt`, on up to three lines, over its price. Pointing at it shows `note`, below the
/// name if that had to be cut.
Response draw_category_tile(Ui& ui, Vec size, float pt, std::string_view name, std::string_view price,
                            std::string_view note = "");

/// A price that has no category yet.
Response draw_amount_tile(Ui& ui, Vec size, float pt, std::string_view amount);
inline constexpr std::string_view amount_tile_caption = "Provisional";

/// As wide as the region: a name, and two grey facts in columns at the right.
Response pick_row(Ui& ui, std::string_view name, std::string_view fact, std::string_view last_fact);

/// Beside a heading: the key that leads there.
void key_badge(Ui& ui, std::string_view key);

} // namespace tendora
