/// A whole store as one value, to hold against another or against itself a moment later.
#pragma once

#include "comun/json.h"
#include "db/base/db.h"

namespace tendora {

/// Every row of every table. Two hashes of one PIN are never alike, so those are left out.
Json list_all_rows(Db& db);

} // namespace tendora
