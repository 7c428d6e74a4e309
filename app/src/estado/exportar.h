/// The export to Excel that is under way.
#pragma once

#include "db/base/db.h"
#include "plataforma/selector.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <string>

namespace tendora {

struct WorkbookExport {
    /// Runs in another thread, on a connection of its own that sees one moment of the store.
    std::function<Result<void>(Db&, const std::filesystem::path&)> write;
    std::string success; ///< "Excel guardado en", before the path
};

struct ExportState {
    WorkbookExport what;
    std::optional<FileDialog> dialog;
    Task<Result<std::filesystem::path>> writing;
};

} // namespace tendora
