/// What this executable was built as.
#pragma once

#include <chrono>
#include <string>

namespace tendora {

struct Edition {
    std::string version;
    std::string server;     ///< the address of the folder with the updates; empty: there are none
    std::string public_key; ///< of whoever signs them: DER, in base64
    std::chrono::milliseconds first_check = std::chrono::seconds(60);
    std::chrono::milliseconds between_checks = std::chrono::hours(3);
};

/// Alone in its source, so that another version is one compile and a link.
Edition this_edition();

} // namespace tendora
