#include "usuarios/pantalla.h"

namespace tendora {

void stage_users_scenes(App&)
{
}

} // namespace tendora
