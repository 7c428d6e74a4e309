/// Adds up the movements and tickets of a shift, for the till and for the phones' pages alike.
#pragma once

#include "comun/sqlite.h"
#include "comun/totales.h"

namespace tendora {

/// With its opening cash. A shift that does not exist adds nothing.
Result<void> add_shift(Connection& db, CashSummary& summary, std::int64_t shift_id);

/// No ticket of this shift has a lower number.
Result<std::int64_t> first_possible_sale(Connection& db, std::int64_t shift_id);

} // namespace tendora
