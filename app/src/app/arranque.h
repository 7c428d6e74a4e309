/// From nothing to a running program: which computer is this, and where is its data?
#pragma once

#include "estado/app.h"
#include "remoto/conexion.h"

#include <filesystem>
#include <memory>
#include <optional>
#include <string>

namespace tendora {

struct OpenedStore {
    Db db;
    Mode mode = Mode::Till;
    std::filesystem::path data_dir;
    std::optional<RemoteConfig> remote; ///< where the till is, on a second computer
    std::optional<std::string> error;   ///< for the user; `db` is then an empty one in memory
};

/// May take a while when an older store is brought up to date: the window opens meanwhile. Fails only when the
/// program cannot go on at all.
Result<OpenedStore> open_store(const std::filesystem::path& data_dir);

std::unique_ptr<App> init_app(OpenedStore store);

} // namespace tendora
