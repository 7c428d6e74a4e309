/// For every route that opens the till for writing.
#pragma once

#include "web/acciones/cambio.h"
#include "web/rutas/ruta.h"

#include <functional>

namespace tendora::web {

ActionContext new_action_context(const Call& call); ///< behind the guard `session`

/// A repeated request is answered as the first was, without a second change: `change` gives that answer. A refusal
/// leaves the key free.
ApiResult<Answer> change_once(const Call& call, const std::function<ApiResult<std::string>()>& change);

} // namespace tendora::web
