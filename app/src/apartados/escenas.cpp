/*
 * Selects layaway 1 for the scenes when a screen is wanted.
 */
#include "servicios/escenas.h"

#include "apartados/pantalla.h"
#include "estado/apartados.h"

namespace tendora {

void stage_layaways_scenes(App& app)
{
    if (wanted_screen())
        app.layaways.select(1);
}

} // namespace tendora
