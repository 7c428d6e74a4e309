/// What a customer has bought.
#pragma once

#include "db/ventas/ventas.h"

#include <vector>

namespace tendora {

/// With their lines, newest first; cancelled ones too.
Result<std::vector<SaleDetail>> list_customer_recent_sales(Db& db, Id customer_id, std::int64_t count);
Result<std::int64_t> count_customer_sales(Db& db, Id customer_id); ///< all of them

} // namespace tendora
