/// List screens: the header line, column headings that sort, and the order they give.
#pragma once

#include "gui/ui.h"

#include <algorithm>
#include <cstdint>
#include <initializer_list>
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

/// Lower case without accents; ñ stays and comes after z.
std::string sort_text_key(std::string_view text);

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

/// Title and summary side by side, over a list; `tools` (filters, a date) stand at the right edge.
void list_header(Ui& ui, std::string_view title, std::string_view summary);
void list_header(Ui& ui, std::string_view title, std::string_view summary, Draw tools);

/// The first row of a table: a click on a heading sorts by it, the next one turns the order around. An empty label
/// leaves an empty cell. `right`: the columns whose cells stand at the right edge (`TextStyle::right`), such as
/// amounts.
void sortable_table(Ui& table, SortState& state, std::span<const std::string_view> labels,
                    std::initializer_list<int> right = {});

} // namespace tendora
