/*
 * Opens a store for reading and leaves its folder as it was. The header tells whether a
 * write-ahead journal may belong to the file. Without one the file is opened where it lies;
 * otherwise store and journal are copied to a private folder and merged there.
 */
#include "db/respaldos/origen.h"

#include "db/base/abrir.h"

#include <sqlite3.h>

#include <cerrno>
#include <cstdlib>
#include <fstream>

namespace tendora {

namespace fs = std::filesystem;

namespace {

struct Scratch {
    fs::path folder;
    ~Scratch()
    {
        std::error_code ignored;
        fs::remove_all(folder, ignored);
    }
};

Result<void> copy_for_writing(const fs::path& from, const fs::path& to)
{
    std::error_code error;
    if (!fs::copy_file(from, to, error))
        return file_error(error.value());
    // copy_file takes the permissions along, so the copy of a read-only file could not be written
    // without this.
    fs::permissions(to, fs::perms::owner_read | fs::perms::owner_write, error);
    return {};
}

} // namespace

Journal journal_of(const fs::path& store)
{
    // Byte 19 of an SQLite header is 1 for a rollback journal and 2 for a write-ahead log. A file
    // under 20 bytes is Unknown.
    constexpr std::size_t version_for_reading = 19;
    char header[version_for_reading + 1];
    std::ifstream file(store, std::ios::binary);
    if (!file.read(header, sizeof header))
        return Journal::Unknown;
    switch (header[version_for_reading]) {
    case 1:
        return Journal::Plain;
    case 2:
        return Journal::Beside;
    default:
        return Journal::Unknown;
    }
}

Result<Db> open_backup(const fs::path& file)
{
    if (journal_of(file) != Journal::Beside)
        return open_database_for_reading(file);
    // SQLite reads such a store only where it may write: so it gets a copy, which lasts as long as it is open.
    std::error_code unreadable;
    std::string name = (fs::temp_directory_path(unreadable) / "tendora-XXXXXX").string();
    if (!mkdtemp(name.data())) // for its owner only
        return file_error(errno);
    // Removes the folder on each way out. After success the open connection still reaches the
    // deleted file, as POSIX allows.
    const Scratch scratch{name};
    const fs::path copy = scratch.folder / "tendora.db";
    TRY(copy_for_writing(file, copy));
    // SQLite finds a journal by its name, so the copy's must be the copied store's name plus
    // "-wal".
    if (const fs::path journal = file.string() + "-wal"; fs::exists(journal, unreadable))
        TRY(copy_for_writing(journal, copy.string() + "-wal"));
    Db db(TRY(Connection::open(copy, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX)));
    TRY(db.run("PRAGMA journal_mode=DELETE")); // takes the journal in
    return db;
}

} // namespace tendora
