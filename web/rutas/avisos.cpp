#include "web/rutas/ruta.h"

namespace tendora::web {

Routes notice_routes()
{
    return {};
}

} // namespace tendora::web
