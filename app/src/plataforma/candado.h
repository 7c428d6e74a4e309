/// Which of several programs came first to a folder.
#pragma once

#include <filesystem>
#include <memory>

namespace tendora {

/// Held until it is dropped, or its program ends in whatever way.
using FolderHold = std::shared_ptr<const void>;

/// Null while another has it. A folder that cannot be locked (some network drives) is everybody's.
FolderHold hold_folder(const std::filesystem::path& folder);

} // namespace tendora
