/// The shop that the program's pictures show.
#pragma once

#include "db/base/db.h"

namespace tendora {

/// Into an empty store: staff, clothes with their stock, hundreds of customers, and an open shift with sales,
/// layaways and a withdrawal. Stops at the first failure; what was written stays.
Result<void> seed_demo_data(Db& db);

} // namespace tendora
