/// The frame of the list screens: a list to search on the left, the chosen one on the right.
#pragma once

#include "gui/ui.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace tendora {

struct DetailPanel {
    float width = 430;       ///< with its margins; in a small window the list gets some of it
    float least_width = 330; ///< of its cards
    bool open = true;        ///< false: the list has all the room
    std::int64_t of = 0;     ///< an id of what it shows: another one is shown from its beginning
};

/// `list` gets the left part as it is, to end with a `table_card`. `detail` gets a column for cards, which scrolls.
void list_and_detail(Ui& ui, const DetailPanel& panel, Draw list, Draw detail,
                     std::source_location at = std::source_location::current());

/// Whether the list has so little room that its table should be `narrow`.
bool is_narrow_list(const Ui& list);
bool is_narrow_detail(const Ui& detail); ///< likewise: it has given room to the list

/// In place of the detail: a card that holds nothing but the screen's icon.
void nothing_chosen(Ui& detail, char32_t icon);

/// Title and summary side by side, over a list; `tools` (filters, a date) stand at the right edge.
void list_header(Ui& ui, std::string_view title, std::string_view summary);
void list_header(Ui& ui, std::string_view title, std::string_view summary, Draw tools);

/// Over the rows of a list that ends early: "Se ven 500 de 5,000". Empty when it is whole.
std::string describe_cut(std::size_t shown, std::size_t all);
void cut_note(Ui& ui, std::size_t shown, std::size_t all); ///< the same under a short list in a card

/// "Buscar:" and its field, named "Buscar"; `beside` adds to the row, which breaks where it gets too long.
Response search_row(Ui& ui, std::string& text, float width = 260);
Response search_row(Ui& ui, std::string& text, float width, Draw beside);

} // namespace tendora
