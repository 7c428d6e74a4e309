#include "apartados/pantalla.h"

namespace tendora {

void stage_layaways_scenes(App&)
{
}

} // namespace tendora
