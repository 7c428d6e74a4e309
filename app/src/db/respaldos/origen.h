/// A file that is to be restored, wherever it lies: also the store of another computer, on a disk that nobody may
/// write.
#pragma once

#include "db/base/db.h"

#include <filesystem>

namespace tendora {

enum class Journal {
    Plain,
    Beside, ///< a till's own store: its newest sales may lie in the "-wal" beside it
    Unknown,
};
Journal journal_of(const std::filesystem::path& store);

/// For reading; nothing is written beside the file. Fails at once when it is damaged and has a journal beside it.
Result<Db> open_backup(const std::filesystem::path& file);

} // namespace tendora
