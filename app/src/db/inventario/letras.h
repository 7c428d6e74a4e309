/// The letter that is typed after a price to name a category.
#pragma once

#include "db/inventario/inventario.h"

#include <optional>
#include <string>
#include <string_view>

namespace tendora {

Result<std::string> normalize_letter(std::string_view typed); ///< as it is stored; empty: none

/// `save_category` together with its letter: both are stored, or neither. Without a letter, its own one stays.
Result<Id> save_lettered_category(Db& db, const User& user, const Category& category,
                                  std::optional<std::string_view> typed, bool keep_stock = false);

} // namespace tendora
