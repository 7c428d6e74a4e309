/// What the lines of tickets add up to, category by category. SQLite adds them up itself: to hand each line out
/// takes longer than to read it.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string_view>
#include <unordered_map>

namespace tendora {

struct Sold {
    std::int64_t pieces = 0;
    Cents amount = 0;
};

using SoldByCategory = std::unordered_map<Id, Sold>;

/// `lines` is the rest of a query over `sale_items i`, from its FROM on. Lines without a category are left out.
Result<SoldByCategory> sum_sold(Db& db, std::string_view lines);

/// Teaches a new connection to do so.
void install_sum_of_sold(Connection& connection);

} // namespace tendora
