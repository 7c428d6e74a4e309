/// Print jobs: finished bytes on their way to the printer, in a thread of their own.
#pragma once

#include "comun/error.h"
#include "comun/tarea.h"
#include "printer/escpos.h"

#include <chrono>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace tendora {

inline constexpr std::chrono::seconds longest_print_job{10};

/// The code of a failure that lies in this computer: then nobody need look at the printer's cable.
inline constexpr int computers_failure = 1;

struct PrintJob {
    Task<Result<void>> task;
    PrinterBytes bytes;    ///< kept, to be sent again after a failure
    bool is_pulse = false; ///< for the drawer, without a paper
    std::chrono::steady_clock::time_point deadline;
};

/// Never waits and never fails: whatever goes wrong is the job's result. `wake` is called from the print thread
/// when that result is there.
PrintJob start_print_job(std::string printer, PrinterBytes bytes, std::function<void()> wake = {},
                         std::chrono::milliseconds patience = longest_print_job);

/// Nothing while the job is under way, until its deadline at most; then its result, and the job can be dropped.
/// What has not come out of the printer by then is cancelled and will not come out later.
std::optional<Result<void>> poll_print_job(PrintJob& job);

} // namespace tendora
