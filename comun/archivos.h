/// Files: whole or not at all, and never a path that an accent or a blank could spoil.
#pragma once

#include "comun/error.h"

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

enum class Access {
    Everybody,
    OwnerOnly, ///< for files that hold secrets
};

Result<std::string> read_file(const std::filesystem::path& path);

Result<std::vector<std::string>> list_file_names(const std::filesystem::path& folder); ///< sorted, folders too

/// Written under another name, synced, then moved: whoever reads the file sees the old text or the new one.
Result<void> write_file(const std::filesystem::path& path, std::string_view content,
                        Access access = Access::Everybody);

/// Gives a finished file its name, on the same disk, for good: a power cut no longer takes it away.
Result<void> move_into_place(const std::filesystem::path& draft, const std::filesystem::path& path);

Result<void> create_empty_file(const std::filesystem::path& path, Access access); ///< fails when there is one
Result<void> create_folders(const std::filesystem::path& path);
Result<void> remove_file(const std::filesystem::path& path); ///< a file that does not exist is no error
bool is_writable_folder(const std::filesystem::path& path);  ///< finds out by writing
bool lies_on_system_disk(const std::filesystem::path& path); ///< and on no other; also when it does not exist yet

/// While it lives, whoever else wants that folder's lock waits, other programs too. A folder that cannot be locked
/// (some network drives) is used without.
class FolderLock {
public:
    explicit FolderLock(const std::filesystem::path& folder);
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;
    ~FolderLock();

private:
    int m_descriptor;
};

} // namespace tendora
