#include "creditos/pantalla.h"

namespace tendora {

void stage_credits_scenes(App&)
{
}

} // namespace tendora
