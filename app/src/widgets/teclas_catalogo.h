/// The keys that pick a category at the till, by its place among the active ones.
#pragma once

#include <cstddef>
#include <string>

namespace tendora {

/// "1" to "9", "0", "Mayús+1" to "Mayús+9"; empty for the places behind them. Counts from 0.
std::string format_catalogue_key(std::size_t place);

} // namespace tendora
