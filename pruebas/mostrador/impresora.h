/// For tests: stands where the receipt printer and its drawer would, and keeps what it is sent.
#pragma once

#include "estado/app.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct StandInPrinter {
    explicit StandInPrinter(App& app); ///< from now on the till prints here
    StandInPrinter(const StandInPrinter&) = delete;

    /// Whether that stands on any of the papers.
    bool printed(std::string_view text) const;

    std::vector<std::string> papers;                 ///< the text of each, line by line
    int pulses = 0;                                  ///< how often the drawer opened
    std::vector<std::vector<std::uint8_t>> received; ///< the bytes of each job
    bool is_on = true;                               ///< off: nothing arrives, and the job fails
};

} // namespace tendora
