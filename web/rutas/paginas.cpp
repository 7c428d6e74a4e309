#include "web/rutas/ruta.h"

namespace tendora::web {

Routes page_routes()
{
    return {};
}

} // namespace tendora::web
