/// Messages to customers. The till sends none: it opens WhatsApp's chat in the browser with the text written, and
/// the cashier presses send.
#pragma once

#include "comun/tarea.h"
#include "db/base/ajustes.h"
#include "printer/ticket.h"

#include <optional>
#include <string>
#include <string_view>

namespace tendora {

struct WalletSummary; // db/monedero/monedero.h

/// "52" and the ten digits of what was typed; none when that is no such number.
std::optional<std::string> whatsapp_phone(std::string_view typed);

std::string whatsapp_link(std::string_view number, std::string_view message);

// Both do nothing for a phone that `whatsapp_phone` refuses, and tell whether a browser has opened.

Task<bool> send_receipt_by_whatsapp(const GeneralSettings& settings, std::string_view phone,
                                    const TicketDoc& receipt);
Task<bool> send_wallet_reminder(const GeneralSettings& settings, const WalletSummary& customer);

} // namespace tendora
