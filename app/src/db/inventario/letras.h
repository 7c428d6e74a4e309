/// The letter that is typed after a price to name a category.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string>
#include <string_view>

namespace tendora {

Result<std::string> normalize_letter(std::string_view typed); ///< as it is stored; empty: none

/// For one category by itself (0: a new one), before it is saved: the letter is usable and no other has it.
Result<void> check_letter_is_free(Db& db, Id category, std::string_view typed);

/// Administrators only, in its own transaction, which checks the same again. No other category is touched.
Result<void> set_category_letter(Db& db, const User& user, Id category, std::string_view typed);

} // namespace tendora
