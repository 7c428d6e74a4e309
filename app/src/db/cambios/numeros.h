/// A row made on a copy gets another id at the till when the till has used that one meanwhile. These give the id
/// that a row of the former copy has in the fresh one: none when it is not found there, 0 when the former copy has
/// no such row.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>

namespace tendora {

std::optional<Id> follow_customer(Db& former, Db& fresh, Id id);
std::optional<Id> follow_category(Db& former, Db& fresh, Id id);

} // namespace tendora
