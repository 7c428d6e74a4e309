/// The export to Excel that is under way.
#pragma once

#include "db/base/db.h"
#include "estado/derecho.h"
#include "plataforma/selector.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <string>

namespace tendora {

struct WorkbookExport {
    Right needs; ///< until it is written
    /// Runs in another thread, on a connection of its own that sees one moment of the store. Returns what the user
    /// reads before the path: "Excel guardado en".
    std::function<Result<std::string>(Db&, const std::filesystem::path&)> write;
};

struct ExportState {
    WorkbookExport what;
    std::optional<FileDialog> dialog;
    Task<Result<std::string>> writing; ///< what the status line says then
};

} // namespace tendora
