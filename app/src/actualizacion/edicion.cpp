/*
 * Takes its values from three build-time macros; the check intervals keep their defaults.
 */
#include "actualizacion/edicion.h"

namespace tendora {

Edition this_edition()
{
    return {.version = TENDORA_VERSION, .server = TENDORA_UPDATE_SERVER, .public_key = TENDORA_UPDATE_KEY};
}

} // namespace tendora
