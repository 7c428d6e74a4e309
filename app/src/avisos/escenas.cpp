#include "avisos/pantalla.h"

namespace tendora {

void stage_alerts_scenes(App&)
{
}

} // namespace tendora
