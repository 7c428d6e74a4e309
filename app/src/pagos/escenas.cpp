#include "pagos/pantalla.h"

namespace tendora {

void stage_payments_scenes(App&)
{
}

} // namespace tendora
