/// What the buttons of "Tickets" do. Each says on the status line, or in its card, how it went.
#pragma once

#include "comun/totales.h"
#include "db/ventas/devolucion.h"
#include "estado/app.h"

#include <span>
#include <string>
#include <vector>

namespace tendora {

void reprint_ticket(App& app, Id sale_id);

/// What the seller reads before a cancellation.
std::string describe_refund(const Refund& refund);

/// With the reason that was typed into the card.
void cancel_ticket_and_print(App& app, Id sale_id);

/// `return_qty` has a count for each line of the ticket.
std::vector<ReturnedPiece> collect_returned_pieces(std::span<const std::int64_t> return_qty);

/// Goes to "Cobrar". An administrator's approval of this screen goes along, for the exchange alone.
void take_credit_to_sale(App& app, ExchangeReturn exchange);

void delete_shown_ticket(App& app, Id sale_id);
void delete_shown_layaway(App& app, Id layaway_id);

} // namespace tendora
