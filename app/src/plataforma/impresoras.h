/// The machine's printers: a small layer over the print queues of CUPS. A queue's name is only ever a value.
#pragma once

#include "comun/error.h"

#include <chrono>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace tendora {

inline constexpr auto no_print_service =
    "El servicio de impresión de esta computadora no responde. Reinicia la computadora; si sigue, avisa.";

/// The names of the queues, sorted; fails when CUPS does not answer. May take a moment: not for every picture.
Result<std::vector<std::string>> list_printers();

enum class PrintOutcome {
    Printed,
    NoService, ///< CUPS does not answer
    NoPrinter, ///< there is no queue of that name
    Paused,    ///< the queue takes documents and keeps them
    Refused,   ///< the queue takes no documents
    Failed,    ///< taken, but given up on the way to the printer
    TooLate,   ///< not out by the deadline, and cancelled
};

/// Hands a queue bytes that reach the printer unchanged, and follows them until they are out. CUPS takes a document
/// whether or not the printer is there and keeps it for when it comes back; so what is not out by `deadline` is
/// cancelled, or a drawer would open hours later.
PrintOutcome print_raw_document(const std::string& printer, const std::string& title,
                                std::span<const std::uint8_t> bytes,
                                std::chrono::steady_clock::time_point deadline);

} // namespace tendora
