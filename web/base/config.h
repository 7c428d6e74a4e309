/// `config.toml` in the web folder.
#pragma once

#include "comun/error.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace tendora::web {

struct Config {
    std::filesystem::path folder; ///< the web folder, which holds the file

    std::filesystem::path ruta_base; ///< the server puts the till's own file in its place
    std::optional<std::string> ip;
    std::int64_t puerto = 8443;
    std::int64_t dias_por_vencer = 3;
    std::int64_t stock_bajo = 3;
    std::int64_t minutos_sesion = 30;
    std::int64_t dias_registros = 30;
    std::filesystem::path ruta_bitacora; ///< resolved against the web folder
    std::string dominio;                 ///< only the host, in lower case; may be empty
};

/// Writes the example first when there is no file. Numbers are brought within their bounds.
Result<Config> load_web_config(const std::filesystem::path& folder);

/// Rewrites the line of `ip`, or adds it; every other line stays.
Result<void> save_page_ip(const std::filesystem::path& folder, std::string_view ip);

/// Without every leading "https://" and then every leading "http://".
std::string_view remove_scheme(std::string_view address);

} // namespace tendora::web
