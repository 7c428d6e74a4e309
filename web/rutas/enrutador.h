/// From a request to its route, through the guards, and back with the security headers.
#pragma once

#include "web/rutas/ruta.h"
#include "web/servidor/pool.h"

namespace tendora::web {

/// Handlers run on `pool`, which must be there while the service is called. What they throw becomes a 500.
Service build_router(std::shared_ptr<WebState> state, std::shared_ptr<LivePages> live, Pool& pool,
                     Routes routes = all_routes());

} // namespace tendora::web
