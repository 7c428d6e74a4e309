/// What the receipts of a layaway share.
#pragma once

#include "comun/dinero.h"
#include "printer/ticket.h"

#include <string_view>

namespace tendora {

/// "TU APARTADO", between separators: what it costs, what is paid, what is missing and until when.
void push_layaway_section(TicketDoc& doc, Cents total, Cents paid, std::string_view due_date);

} // namespace tendora
