/// How a ticket stops counting: cancelled on its own day, or deleted into the recycle bin, alone or with its shift.
#pragma once

#include "comun/totales.h"
#include "db/ventas/ventas.h"

#include <string_view>

namespace tendora {

/// What cancelling this ticket gives back.
Refund sale_refund(const Sale& sale);

/// Only such a ticket is cancelled or exchanged.
bool is_sold_today(const Sale& sale);

/// Opens its own transaction. The money leaves the shift that is open now; returns what went back.
Result<Refund> cancel_sale(Db& db, const User& user, Id shift_id, Id sale_id, std::string_view reason);

// -- administrators only, each in its own transaction

/// The ticket of a delivered layaway takes the whole layaway with it.
Result<void> delete_ticket(Db& db, const User& user, Id sale_id);

/// A closed shift with its tickets and movements, and the layaways made or delivered in it with all their payments.
Result<void> delete_shift(Db& db, const User& user, Id shift_id);

// -- in the caller's transaction

/// All of `cancel_sale`.
Result<Refund> write_cancellation(Db& db, const User& user, Id shift_id, Id sale_id, std::string_view reason);

} // namespace tendora
