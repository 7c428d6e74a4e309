#include "web/rutas/ruta.h"

namespace tendora::web {

Routes change_routes()
{
    return {};
}

} // namespace tendora::web
