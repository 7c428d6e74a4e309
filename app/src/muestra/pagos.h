/// What a made-up shop has paid out: wages, overtime and bales. None of it came out of the drawer.
#pragma once

#include "db/base/db.h"
#include "muestra/tienda.h"

namespace tendora {

/// Into a store that knows its staff, in the caller's transaction. Hires whoever is missing for `paid_staff`.
Result<void> write_payments(Db& db, const ShopOptions& options);

} // namespace tendora
