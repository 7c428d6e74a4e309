/// The layout of the store and the way from every older one to it.
#pragma once

#include "db/db.h"

namespace tendora {

inline constexpr std::int64_t schema_version = 14;

/// Applies the missing batches, each in its own transaction. A failure leaves the last whole version.
Result<void> migrate_schema(Db& db);

} // namespace tendora
