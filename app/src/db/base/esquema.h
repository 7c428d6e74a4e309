/// The layout of the store and the way from every older one to it.
#pragma once

#include "db/base/db.h"

namespace tendora {

inline constexpr std::int64_t schema_version = 14;

/// Applies the missing batches, each in its own transaction. A failure leaves the last whole version; a newer store
/// stays as it is. Only tests ask for an older `target`.
Result<void> migrate_schema(Db& db, std::int64_t target = schema_version);

} // namespace tendora
