/// A row made on a copy gets another id at the till when the till has used that one meanwhile. These give the id
/// that a row of the former copy has in the fresh one; the same id when it is not found there, 0 when the former
/// copy has no such row.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

namespace tendora {

Id follow_customer(Db& former, Db& fresh, Id id);
Id follow_category(Db& former, Db& fresh, Id id);

} // namespace tendora
