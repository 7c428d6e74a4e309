/// For every route that opens the till for writing.
#pragma once

#include "web/acciones/cambio.h"
#include "web/rutas/ruta.h"

namespace tendora::web {

ActionContext new_action_context(const Call& call); ///< behind the guard `session`

} // namespace tendora::web
