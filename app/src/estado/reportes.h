/// What the screen "Reportes" remembers.
#pragma once

namespace tendora {

struct ReportsState {};

} // namespace tendora
