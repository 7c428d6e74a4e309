#include "db/db.h"

#include "db/lecturas.h"

#include <atomic>
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

namespace tendora {
namespace {

/// An empty file that only its owner may read: the store holds the staff's PIN hashes.
Result<void> create_private_file(const std::filesystem::path& path)
{
    const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file < 0)
        return file_error(errno);
    ::close(file);
    return {};
}

} // namespace

Db::Db(Connection connection, bool remote)
    : Connection(std::move(connection)), m_remote(remote), m_memory(std::make_unique<Memory>())
{
}

Db::Db(Db&&) noexcept = default;
Db::~Db() = default;

Db& Db::operator=(Db&& other) noexcept
{
    // The picture being drawn may still refer to what was read from the former store.
    if (m_memory)
        m_memory->forget();
    else
        m_memory = std::move(other.m_memory);
    Connection::operator=(std::move(other));
    alert_sink = std::move(other.alert_sink);
    m_remote = other.m_remote;
    return *this;
}

void attach_alert_sink(Db& db, std::function<void(const std::string& text)> sink)
{
    db.alert_sink = std::move(sink);
}

Result<std::int64_t> read_user_version(Db& db)
{
    return db.value<std::int64_t>("PRAGMA user_version");
}

Result<void> vacuum_into(Db& db, const std::string& path)
{
    static std::atomic<unsigned> count = 0;
    const std::string draft = path + "." + std::to_string(::getpid()) + "-" + std::to_string(++count) + ".tmp";
    TRY(create_private_file(draft));
    Result<void> written = db.run("VACUUM INTO ?1", draft);
    if (written && ::rename(draft.c_str(), path.c_str()) != 0)
        written = file_error(errno);
    if (!written) {
        ::unlink(draft.c_str());
        ::unlink((draft + "-journal").c_str());
    }
    return written;
}

} // namespace tendora
