#include "config/pantalla.h"

namespace tendora {

void stage_settings_scenes(App&)
{
}

} // namespace tendora
