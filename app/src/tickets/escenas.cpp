#include "tickets/pantalla.h"

namespace tendora {

void stage_tickets_scenes(App&)
{
}

} // namespace tendora
