#include "db/base/db.h"

#include "comun/archivos.h"
#include "db/base/lecturas.h"
#include "db/inventario/vendido.h"

#include <sqlite3.h>

#include <atomic>
#include <fcntl.h>
#include <unistd.h>

namespace tendora {

namespace {

/// While it lives, what the connection writes into that file goes to the disk bit by bit. Synced all at once, the
/// copy of a large store would keep the disk from the commit of a sale.
class SteadyWriting {
public:
    SteadyWriting(Db& db, const std::string& file) : m_db(db), m_file(::open(file.c_str(), O_WRONLY | O_CLOEXEC))
    {
        constexpr int steps_between = 50'000; // about a megabyte
        sqlite3_progress_handler(db.handle(), steps_between, write_out, this);
    }
    SteadyWriting(const SteadyWriting&) = delete;
    ~SteadyWriting()
    {
        sqlite3_progress_handler(m_db.handle(), 0, nullptr, nullptr);
        ::close(m_file);
    }

private:
    static int write_out(void* self)
    {
        ::sync_file_range(static_cast<SteadyWriting*>(self)->m_file, 0, 0,
                          SYNC_FILE_RANGE_WAIT_BEFORE | SYNC_FILE_RANGE_WRITE);
        return 0;
    }

    Db& m_db;
    int m_file;
};

Result<void> write_copy(Db& db, const std::string& file)
{
    const SteadyWriting steadily(db, file);
    const auto name = std::as_bytes(std::span(file)); // a folder's name need not be UTF-8
    return db.run("VACUUM INTO CAST(?1 AS TEXT)", Blob(name.begin(), name.end()));
}

} // namespace

Db::Db(Connection connection, bool remote)
    : Connection(std::move(connection)), m_remote(remote), m_memory(std::make_unique<Memory>())
{
    install_sum_of_sold(*this);
}

Db::Db(Db&&) noexcept = default;
Db::~Db() = default;

Db& Db::operator=(Db&& other) noexcept
{
    // The picture being drawn may still refer to what was read from the former store.
    if (m_memory) {
        m_memory->forget();
        m_memory->origin = std::move(other.m_memory->origin);
    } else {
        m_memory = std::move(other.m_memory);
    }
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

Result<void> vacuum_into(Db& db, const std::string& path, const std::string& draft)
{
    const auto remove_draft = [&] {
        (void)remove_file(draft);
        (void)remove_file(draft + "-journal");
    };
    remove_draft();
    TRY(create_empty_file(draft, Access::OwnerOnly)); // the store holds the staff's PIN hashes
    Result<void> written = write_copy(db, draft);
    if (written)
        written = move_into_place(draft, path);
    if (!written)
        remove_draft();
    return written;
}

Result<void> vacuum_into(Db& db, const std::string& path)
{
    static std::atomic<unsigned> count = 0;
    return vacuum_into(db, path, path + "." + std::to_string(::getpid()) + "-" + std::to_string(++count) + ".tmp");
}

} // namespace tendora
