/*
 * Chooses ticket 1 for the scenes whenever a screen is wanted.
 */
#include "servicios/escenas.h"

#include "servicios/enlaces.h"
#include "tickets/pantalla.h"

namespace tendora {

void stage_tickets_scenes(App& app)
{
    if (wanted_screen())
        select_ticket(app, 1);
}

} // namespace tendora
