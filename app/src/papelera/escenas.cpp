#include "papelera/pantalla.h"

namespace tendora {

void stage_trash_scenes(App&)
{
}

} // namespace tendora
