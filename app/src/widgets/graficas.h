/// Figures to take in at a glance: cards of one number each, and bars.
#pragma once

#include "comun/dinero.h"
#include "gui/ui.h"

#include <span>
#include <string>
#include <string_view>

namespace tendora {

struct Figure {
    std::string_view caption;
    std::string value;
    Color color = color::dark;
};

/// A card for each, equally wide and in the same letters, across the region; in several rows where one would make
/// them too small to read. `below` adds to card `i`.
void figure_cards(Ui& ui, std::span<const Figure> figures, float largest_pt = 28);
void figure_cards(Ui& ui, std::span<const Figure> figures, FunctionRef<void(Ui& card, std::size_t i)> below,
                  float largest_pt = 28);

struct Bar {
    std::string name;
    Cents value = 0;
    std::string note;  ///< at the end of its row: the value in words
    bool best = false; ///< green, and its name semibold
};

struct BarChart {
    std::size_t bars = 0;
    std::size_t highest = 0; ///< the bar with the highest value
    float name_width = 110;
    std::size_t in_sight = 13; ///< more bars scroll, and the axis stays
};

/// A row for each bar, over an axis of round amounts.
void bar_chart(Ui& ui, const BarChart& chart, FunctionRef<Bar(std::size_t)> bar_at,
               std::source_location at = std::source_location::current());

/// A bar by itself, as in a table: `part` of `whole`, which is `width` wide.
void bar_cell(Ui& ui, std::int64_t part, std::int64_t whole, float width);

/// The smallest of $1, $2, $5, $10, $20 … of which at most `most_steps` lie between 0 and `top`.
Cents round_step(Cents top, int most_steps);

} // namespace tendora
