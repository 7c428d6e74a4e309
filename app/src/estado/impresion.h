/// What is on its way to the printer, and what did not get there.
#pragma once

#include "printer/trabajos.h"

#include <functional>

namespace tendora {

/// Kept so that it can be sent again.
struct PrintFailure {
    AppError error;
    PrinterBytes bytes;
    bool is_pulse = false; ///< as in `PrintJob`
    bool waits = false; ///< only the bottom bar tells of it: its window would take what is typed for something else
    double opened_at = -1; ///< by itself, on the window's clock
};

/// All that is printed leaves through here.
struct PrinterDoor {
    /// Empty: `start_print_job`, to the machine's print queues.
    std::function<PrintJob(PrinterBytes bytes)> stand_in;
};

} // namespace tendora
