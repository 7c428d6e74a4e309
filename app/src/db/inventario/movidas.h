/// Apart from being counted, a category's stock changes only by pieces that come and go.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string_view>

namespace tendora {

/// Received, less sold since that day, less set aside: a figure that means something only beside an earlier one.
Result<std::int64_t> count_pieces_moved(Db& db, Id category, std::string_view since);

} // namespace tendora
