/*
 * Reads, writes, moves and removes files through POSIX calls, and turns each failure's errno into
 * an error result. Writing goes through a draft in the target's own folder: it is created under an
 * unused name, filled, synced, renamed over the target, and then the folder is synced. Whatever
 * fails before the rename leaves the old file untouched, and the draft's destructor deletes the
 * rest. Descriptors are owned by objects, so early returns close them.
 */
#include "comun/archivos.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>
#include <utility>

namespace tendora {
namespace {

// Owns one file descriptor, with -1 for none. A failed open may be stored as it is: the destructor
// then calls nothing, so errno still tells the cause.
class Descriptor {
public:
    explicit Descriptor(int number) : m_number(number) {}
    // The source is left at -1, or both objects would close the same number, which by then may
    // belong to another file.
    Descriptor(Descriptor&& other) noexcept : m_number(std::exchange(other.m_number, -1)) {}
    Descriptor& operator=(Descriptor&&) = delete;
    ~Descriptor()
    {
        if (m_number >= 0)
            ::close(m_number);
    }

    int get() const { return m_number; }
    bool is_open() const { return m_number >= 0; }

private:
    int m_number;
};

std::filesystem::path folder_of(const std::filesystem::path& path)
{
    return path.has_parent_path() ? path.parent_path() : ".";
}

// O_EXCL makes the call fail with EEXIST instead of opening a file that is already there. The mode
// counts from the first moment, so a secret is at no time readable by others; the umask may narrow
// it further.
Descriptor open_new_file(const std::filesystem::path& path, Access access)
{
    const mode_t mode = access == Access::OwnerOnly ? 0600 : 0666;
    return Descriptor(::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode));
}

/// A new file that vanishes unless it is moved to its place.
class Draft {
public:
    static Result<Draft> create(const std::filesystem::path& folder, Access access)
    {
        // Process number and counter keep programs and threads apart. A draft left over from a
        // process that had the same number gives EEXIST, and the loop tries the next count; any
        // other error ends it.
        static std::atomic<unsigned> count = 0;
        for (;;) {
            auto path = folder / fmt::format(".tendora-{}-{}.tmp", ::getpid(), ++count);
            Descriptor file = open_new_file(path, access);
            if (file.is_open())
                return Draft(std::move(path), std::move(file));
            if (errno != EEXIST)
                return file_error(errno);
        }
    }

    // The path is emptied explicitly, since a moved-from path has no guaranteed value. If it kept
    // its text, the source's destructor would delete the draft that the new object still uses.
    Draft(Draft&& other) noexcept : m_path(std::exchange(other.m_path, {})), m_file(std::move(other.m_file)) {}
    Draft& operator=(Draft&&) = delete;
    ~Draft()
    {
        if (!m_path.empty())
            ::unlink(m_path.c_str());
    }

    Result<void> write(std::string_view content)
    {
        // One call may take only part of the content, so the loop goes on with what is left. An
        // interruption by a signal is retried.
        while (!content.empty()) {
            const ssize_t written = ::write(m_file.get(), content.data(), content.size());
            if (written >= 0)
                content.remove_prefix(static_cast<std::size_t>(written));
            else if (errno != EINTR)
                return file_error(errno);
        }
        return {};
    }

    Result<void> move_to(const std::filesystem::path& path)
    {
        TRY(move_into_place(m_path, path));
        // An empty path tells the destructor that there is nothing to delete. It is cleared only
        // after success, so a failed move still removes the draft.
        m_path.clear();
        return {};
    }

private:
    Draft(std::filesystem::path path, Descriptor file) : m_path(std::move(path)), m_file(std::move(file)) {}

    std::filesystem::path m_path;
    Descriptor m_file;
};

/// Makes a file's new name last. Some folders, on network drives for one, cannot be synced; that is no error.
Result<void> sync_folder(const std::filesystem::path& folder)
{
    const Descriptor opened(::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (opened.is_open() && ::fsync(opened.get()) != 0 && errno != EINVAL && errno != ENOTSUP)
        return file_error(errno);
    return {};
}

} // namespace

Result<std::string> read_file(const std::filesystem::path& path)
{
    const Descriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
    struct stat about = {};
    if (!file.is_open() || ::fstat(file.get(), &about) != 0)
        return file_error(errno);

    // The size is only a first guess; the end is known by a read that returns 0. For a file of 100
    // bytes the buffer has 4196, so the second read finds room and reports the end.
    constexpr std::size_t spare_room = 4096; // some files, in /proc for one, do not tell their size
    std::string content(static_cast<std::size_t>(about.st_size) + spare_room, '\0');
    std::size_t length = 0;
    for (;;) {
        const ssize_t count = ::read(file.get(), content.data() + length, content.size() - length);
        if (count == 0)
            break;
        if (count > 0)
            length += static_cast<std::size_t>(count);
        else if (errno != EINTR)
            return file_error(errno);
        // There must be room before each read: asking for 0 bytes would return 0 and pass for the
        // end of the file, cutting the content short.
        if (length == content.size())
            content.resize(length * 2);
    }
    content.resize(length);
    return content;
}

Result<std::vector<std::string>> list_file_names(const std::filesystem::path& folder)
{
    std::vector<std::string> names;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder, error); !error && entry != end(entry);
         entry.increment(error))
        names.push_back(entry->path().filename());
    if (error)
        return file_error(error.value());
    std::ranges::sort(names);
    return names;
}

// The draft lies in the target's folder because a rename works only within one file system. The
// target takes over the draft's permissions, whatever the old file had.
Result<void> write_file(const std::filesystem::path& path, std::string_view content, Access access)
{
    auto draft = TRY(Draft::create(folder_of(path), access));
    TRY(draft.write(content));
    return draft.move_to(path);
}

Result<void> move_into_place(const std::filesystem::path& draft, const std::filesystem::path& path)
{
    const Descriptor file(::open(draft.c_str(), O_RDONLY | O_CLOEXEC));
    // The order matters: content is synced before the rename, or a power cut could leave the new
    // name on a file without its text. The sync covers what other descriptors wrote too, so
    // reading rights suffice here.
    if (!file.is_open() || ::fsync(file.get()) != 0 || ::rename(draft.c_str(), path.c_str()) != 0)
        return file_error(errno);
    return sync_folder(folder_of(path));
}

Result<void> create_empty_file(const std::filesystem::path& path, Access access)
{
    if (!open_new_file(path, access).is_open())
        return file_error(errno);
    return {};
}

Result<void> create_folders(const std::filesystem::path& path)
{
    std::error_code error;
    std::filesystem::create_directories(path, error);
    if (error)
        return file_error(error.value());
    return {};
}

Result<void> remove_file(const std::filesystem::path& path)
{
    // unlink refuses folders, so this removes files only.
    if (::unlink(path.c_str()) != 0 && errno != ENOENT)
        return file_error(errno);
    return {};
}

bool lies_on_system_disk(const std::filesystem::path& path)
{
    struct stat place = {};
    struct stat system = {};
    std::filesystem::path there = path;
    // Climbs to the nearest ancestor that exists: for /a/b/c with only /a present, /a is asked.
    // The device numbers then tell whether it shares a file system with the root.
    while (::stat(there.c_str(), &place) != 0 && there.has_relative_path())
        there = there.parent_path();
    return ::stat("/", &system) == 0 && place.st_dev == system.st_dev;
}

bool is_writable_folder(const std::filesystem::path& path)
{
    // The draft is never moved, so its destructor removes the probe file on return.
    auto draft = Draft::create(path, Access::OwnerOnly);
    return draft && draft->write("x");
}

FolderLock::FolderLock(const std::filesystem::path& folder)
    : m_descriptor(::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC))
{
    // Waits until the lock is free and starts again after a signal. Any other failure ends the
    // loop, and the object lives on without a lock.
    while (m_descriptor >= 0 && ::flock(m_descriptor, LOCK_EX) != 0 && errno == EINTR) {
    }
}

FolderLock::~FolderLock()
{
    // Closing the descriptor also gives up the lock.
    if (m_descriptor >= 0)
        ::close(m_descriptor);
}

} // namespace tendora
