/// What the screen "Tickets" remembers.
#pragma once

namespace tendora {

struct TicketsState {};

} // namespace tendora
