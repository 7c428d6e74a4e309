/// The receipt that a member of the staff signs for a payment.
#pragma once

#include "db/base/ajustes.h"
#include "db/pagos/nomina.h"
#include "printer/ticket.h"

#include <string_view>

namespace tendora {

/// Its date and `cashier` are those of the printing, on a reprint too.
TicketDoc build_payroll_receipt(const GeneralSettings& settings, std::string_view cashier,
                                const PayrollEntry& payment);

} // namespace tendora
