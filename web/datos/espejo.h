/// The copy of the till's data on which a second computer works.
#pragma once

#include "web/base/error.h"

#include <cstdint>
#include <filesystem>
#include <string_view>

namespace tendora::web {

inline constexpr std::string_view mirror_failed = "No se pudo preparar la copia de los datos. Intenta de nuevo.";

struct MirrorImage {
    std::string image; ///< the bytes of a whole database file
    std::int64_t schema_version = 0;
};

/// One consistent state, without a trace of the PIN hashes or of the sale in progress, and without the till's own
/// printer, drawer and backups. The till is only read and never kept waiting; nothing is written to disk.
WebResult<MirrorImage> export_mirror(const std::filesystem::path& till_db);

} // namespace tendora::web
