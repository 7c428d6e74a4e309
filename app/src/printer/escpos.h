/// The bytes that the receipt printer and the cash drawer behind it understand (ESC/POS, code page 437).
#pragma once

#include "printer/ticket.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace tendora {

using PrinterBytes = std::vector<std::uint8_t>;

/// A whole document, cut at its end. With `open_drawer`, the drawer opens as printing starts.
PrinterBytes render_ticket_escpos(const TicketDoc& doc, int width, bool open_drawer = false, int drawer_pin = 2);

/// Opens the drawer and prints nothing. `drawer_pin` is 2 or 5.
PrinterBytes drawer_pulse_bytes(int drawer_pin);

/// One byte for each character; "?" for those that the printer does not have.
PrinterBytes encode_cp437(std::string_view text);

} // namespace tendora
