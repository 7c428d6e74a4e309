/// The keys that pick a category at the till, by its place among the active ones.
#pragma once

#include <cstddef>
#include <optional>
#include <string>

namespace tendora {

class Ui;

/// "1" to "9", "0", "Mayús+1" to "Mayús+9"; empty for the places behind them. Counts from 0.
std::string format_catalogue_key(std::size_t place);

/// The place whose key was pressed, together with Alt: without it a digit belongs to a price.
std::optional<std::size_t> take_catalogue_key(Ui& ui);

} // namespace tendora
