#include "reportes/pantalla.h"

namespace tendora {

void stage_reports_scenes(App&)
{
}

} // namespace tendora
