/// Asking the server for a newer version. Nothing it says is read before its signature is checked, and nothing it
/// sends reaches the disk before it matches what was signed.
#pragma once

#include "actualizacion/edicion.h"
#include "actualizacion/estante.h"

#include <stop_token>

namespace tendora {

/// Leaves a newer version on the shelf as the pending one. That there is none is no error.
Result<void> fetch_update(const Edition& edition, const Running& running, std::stop_token stop = {});

} // namespace tendora
