/// The receipt of a cash cut, of a shift that is still open (a partial cut) as well as of a closed one.
#pragma once

#include "db/base/ajustes.h"
#include "db/caja/caja.h"
#include "printer/ticket.h"

#include <span>
#include <string_view>

namespace tendora {

/// `summary` includes the shift's opening cash; `withdrawals` are those of `list_shift_withdrawals`, newest first.
TicketDoc build_cash_cut_ticket(const GeneralSettings& settings, std::string_view cashier, const Shift& shift,
                                const CashSummary& summary, std::span<const Movement> withdrawals);

} // namespace tendora
