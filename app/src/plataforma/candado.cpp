/*
 * Marks a folder as taken by locking a file in it; the lock lives as long as the shared
 * descriptor.
 */
#include "plataforma/candado.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace tendora {
namespace {

struct LockFile {
    explicit LockFile(const std::filesystem::path& path)
        : descriptor(::open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR))
    {
    }
    // A copy would close the same descriptor twice.
    LockFile(const LockFile&) = delete;
    LockFile& operator=(const LockFile&) = delete;
    ~LockFile()
    {
        if (descriptor >= 0)
            ::close(descriptor);
    }

    const int descriptor;
};

} // namespace

FolderHold hold_folder(const std::filesystem::path& folder)
{
    auto file = std::make_shared<const LockFile>(folder / "en_uso");
    // Only a lock held elsewhere refuses the folder. If opening or locking fails otherwise, the
    // caller still gets a hold.
    const bool is_anothers =
        file->descriptor >= 0 && ::flock(file->descriptor, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    return is_anothers ? nullptr : file;
}

} // namespace tendora
