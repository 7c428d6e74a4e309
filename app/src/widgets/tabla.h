/// The table in which every list is shown, and the order that a click on its headings gives.
#pragma once

#include "comun/orden.h"
#include "gui/ui.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace tendora {

/// By which column a list is sorted; none: as it was loaded.
struct SortState {
    std::optional<int> column;
    bool descending = false;

    bool operator==(const SortState&) const = default;
};

/// What a column compares: numbers come before texts. Text keys are made by `sort_text_key`.
using SortKey = std::variant<std::int64_t, std::string>;

/// `key_of(row, column)` gives a row's key. Rows with equal keys keep their order, in both directions.
template <class Row, class KeyOf>
void sort_rows(std::vector<Row>& rows, const SortState& state, KeyOf&& key_of)
{
    if (!state.column)
        return;
    std::vector<std::pair<SortKey, Row>> keyed;
    keyed.reserve(rows.size());
    for (Row& row : rows) {
        SortKey key = key_of(row, *state.column);
        keyed.emplace_back(std::move(key), std::move(row));
    }
    std::ranges::stable_sort(keyed, [&](const auto& a, const auto& b) {
        return state.descending ? b.first < a.first : a.first < b.first;
    });
    std::ranges::transform(keyed, rows.begin(), [](auto& pair) { return std::move(pair.second); });
}

struct TableColumn {
    enum Kind {
        text,    ///< cut with "…" where room is short, and whole on hover
        whole,   ///< never cut: dates, phones, states
        amount,  ///< at the right edge, never cut: money, counts, buttons at the end of a row
        stretch, ///< a text that gets the room that is left; without one, that room goes between the columns
    };

    std::string_view title; ///< empty: the column has no heading and cannot be sorted; all empty: no head
    Kind kind = text;
    bool spare = false; ///< left out of a `narrow` table, so that the names can still be read
};

inline constexpr float all_rows = 1e6; ///< a `max_height` that no table reaches

struct DataTable {
    std::span<const TableColumn> columns; ///< without any title, the table has no head
    std::size_t rows = 0;
    std::string_view empty{};  ///< what it says when there are no rows
    SortState* sort = nullptr; ///< given: a click on a heading sorts by it, the next one turns the order around
    float max_height = 0;      ///< scrolls when it is higher, head included; 0: as high as its rows
    bool roomy = false;        ///< for rows with whole buttons or fields: further apart, in the letters of a form
    bool small = false;        ///< the smallest letters, as for a detail, which no window makes wider
    bool narrow = false;       ///< without its spare columns, whose cells the caller leaves out
    bool dense = false;        ///< for many columns: they may stand closer together
    bool uneven = false;       ///< a long table, too, draws all its rows: for some hundred
    std::string_view of{};     ///< see `show_from_top`
};

/// In a scroll area. `of` says what was searched or chosen: another search, filter or day is shown from its first
/// row, the same one where it was left.
void show_from_top(Ui& view, std::string_view of);

/// Draws the cells of row `i`, one item for each column: `label`, `link`, `small_button`, `two_line_cell`, a field,
/// a `row` of several. An empty `label` leaves a cell empty.
using DrawRow = FunctionRef<void(Ui& row, std::size_t i)>;

/// As wide as the region. Its head stays in sight, also when it is the page that scrolls. Of a long table only the
/// rows in sight are drawn. The caller sorts the rows (`sort_rows`).
void data_table(Ui& ui, const DataTable& table, DrawRow draw_row,
                std::source_location at = std::source_location::current());

/// A card that holds nothing but the table, and a title if there is one. Without `max_height` it takes all that is
/// left of the region; with `all_rows` it grows with its rows, in a page that scrolls.
void table_card(Ui& ui, const DataTable& table, DrawRow draw_row,
                std::source_location at = std::source_location::current());
void table_card(Ui& ui, std::string_view title, const DataTable& table, DrawRow draw_row,
                std::source_location at = std::source_location::current());

/// Before a row's first cell: the whole row answers a click, except where a link or a button stands. `name` is what
/// tests know it by.
Response selectable_row(Ui& row, std::string_view name, bool selected);

/// A text that goes on in a second line before it is cut.
void name_cell(Ui& row, std::string_view text, const TextStyle& style = {});

/// Likewise, and it answers a click.
Response name_link(Ui& row, std::string_view text, const TextStyle& style = {.color = color::primary});

/// Likewise, and a smaller grey text under it.
void two_line_cell(Ui& row, std::string_view text, std::string_view below, const TextStyle& style = {});

} // namespace tendora
