#include "web/rutas/ruta.h"

namespace tendora::web {

Routes mirror_routes()
{
    return {};
}

} // namespace tendora::web
