/// The server's certificate: `certificado.pem` and `llave.pem` in the web part's folder.
#pragma once

#include "comun/error.h"
#include "comun/fechas.h"

#include <chrono>
#include <filesystem>
#include <optional>
#include <string>

namespace tendora::web {

struct Certificate {
    std::string chain;   ///< PEM
    std::string key;     ///< PEM
    bool is_new = false; ///< made just now: the phones will ask about it once more
};

/// Makes a self-signed one for `address`, 127.0.0.1, localhost and `domain` (may be empty) when there is none, and
/// when the program's own is near its end or lacks one of those names. Any other is an administrator's: it is used
/// as it is and never replaced.
Result<Certificate>
prepare_certificate(const std::filesystem::path& folder, const std::string& address, const std::string& domain,
                    std::chrono::system_clock::time_point now = std::chrono::system_clock::now());

std::optional<Date> find_last_day(const Certificate& certificate); ///< none when it cannot be read

} // namespace tendora::web
