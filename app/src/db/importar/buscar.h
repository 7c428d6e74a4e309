/// Looks for files to import where people keep them: desktop, downloads, documents, and Olmeda's backup folders.
#pragma once

#include <filesystem>
#include <optional>
#include <vector>

namespace tendora {

/// Sorted, each path once. Opens no file and enters no further folder, so it is quick. Nothing without a `home`.
std::vector<std::filesystem::path> find_import_files(const std::optional<std::filesystem::path>& home,
                                                     const std::filesystem::path& disk_root = "/");

} // namespace tendora
