/// The shop that the program's pictures show.
#pragma once

#include "db/base/db.h"

namespace tendora {

/// Into an empty store: staff, clothes with their stock, two customers, and an open shift with sales, a layaway and
/// a withdrawal. Stops at the first failure; what was written stays.
Result<void> seed_demo_data(Db& db);

/// The same shop after it has been lived in: long names and notes, hundreds of customers, a regular with two dozen
/// layaways, and a debt of seven figures.
Result<void> seed_lived_in_data(Db& db);

} // namespace tendora
