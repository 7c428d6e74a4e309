/// The ways to a store: its file, an empty one in memory, and a copy of the till's data.
#pragma once

#include "db/base/db.h"

#include <filesystem>
#include <functional>

namespace tendora {

/// Opens the store file, or creates it. An older one is copied aside before it is brought up to date.
Result<Db> open_database(const std::filesystem::path& path);

/// The same for one request or task: without the large cache that reports need.
Result<Db> open_light_database(const std::filesystem::path& path);

/// A light connection that can only read, to a store that is there and up to date.
Result<Db> open_database_for_reading(const std::filesystem::path& path);

Result<Db> open_memory_database();

/// `install_change_log` is called on the copy before anything else uses it.
Result<Db> open_received_copy(std::string image, const std::function<Result<void>(Db&)>& install_change_log);

Result<Db> open_image_for_reading(const std::string& image); ///< where it lies: it must outlive the connection

} // namespace tendora
