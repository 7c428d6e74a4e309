/// A phone that got no answer sends its sale again under the same key, perhaps to a program that has died and
/// started again meanwhile. The keys of the last fifty such sales lie among the settings.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <string_view>

namespace tendora {

Result<void> keep_repeat_key(Db& db, std::string_view key, Id sale_id); ///< in the sale's transaction

Result<std::optional<Id>> find_sale_by_repeat_key(Db& db, std::string_view key);

} // namespace tendora
