/// How the shop's receipts begin, list their pieces and end. Each screen adds its own lines between.
#pragma once

#include "db/base/ajustes.h"
#include "db/base/tipos.h"
#include "printer/ticket.h"

#include <span>
#include <string_view>

namespace tendora {

/// The shop's name and header lines, the title, the date, and who serves (`cashier`: the name of the logged-in
/// user, "" for nobody).
TicketDoc new_ticket_doc(const GeneralSettings& settings, std::string_view cashier, std::string_view title);

/// The same, followed by the ticket's number, its pieces, its discounts and the total.
TicketDoc new_sale_ticket_doc(const GeneralSettings& settings, std::string_view cashier, std::string_view title,
                              Id ticket, std::span<const SaleItem> items, Cents ticket_discount);

/// The pieces with their discounts, between two separators.
void push_item_lines(TicketDoc& doc, std::span<const SaleItem> items);

/// The shop's closing lines.
void push_ticket_footer(TicketDoc& doc, const GeneralSettings& settings);

} // namespace tendora
