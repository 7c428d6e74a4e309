#include "clientes/pantalla.h"

namespace tendora {

void stage_customers_scenes(App&)
{
}

} // namespace tendora
