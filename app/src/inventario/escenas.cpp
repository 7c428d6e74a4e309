/*
 * Nothing is staged: the function ignores the app and returns.
 */
#include "inventario/pantalla.h"

namespace tendora {

void stage_inventory_scenes(App&)
{
}

} // namespace tendora
