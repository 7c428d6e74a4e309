/// What the screen "Avisos" remembers.
#pragma once

namespace tendora {

struct AlertsState {};

} // namespace tendora
