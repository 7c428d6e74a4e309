/// What the web part does once a second.
#pragma once

#include "web/rutas/vivo.h"

namespace tendora::web {

/// Looks whether the till's data changed, tells the hub who can be reached, sends overdue notices again, and tends
/// the live pages. `count` is the number of ticks before this one in this run of the server.
void run_web_ticker(WebState& state, LivePages& live, std::int64_t count);

inline constexpr std::int64_t slow_ticks = 30; ///< between the things that are done seldom

} // namespace tendora::web
