/*
 * Copies whole databases with SQLite's backup calls and builds new ones inside a block of memory.
 * Both ways of copying get their handle from `prepare` and do the work in `finish`; `begin` adds
 * an empty step that locks the target before any page moves. `build_image` lends the buffer of its
 * string to `build_in`, which runs `fill` on it and gives back the length the string shall keep.
 */
#include "comun/imagen.h"

#include "comun/memoria.h"

#include <sqlite3.h>

namespace tendora {
namespace {

/// Gives how much of the room was used.
Result<std::size_t> build_in(std::span<char> room, const std::function<Result<void>(Connection&)>& fill)
{
    Connection database =
        TRY(Connection::open(":memory:", SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX | SQLITE_OPEN_URI));
    // The database starts with 0 bytes in use and the whole room as its limit. Without flags
    // SQLite neither frees nor enlarges the block, so a `fill` that needs more than the room gets
    // an error.
    const int code = sqlite3_deserialize(database.handle(), "main", reinterpret_cast<unsigned char*>(room.data()),
                                         0, static_cast<sqlite3_int64>(room.size()), 0);
    if (code != SQLITE_OK)
        return std::unexpected(convert_sql_error(code, sqlite3_errstr(code)));
    TRY(database.run_batch("PRAGMA main.journal_mode=OFF; PRAGMA temp_store=MEMORY"));
    TRY(fill(database));
    return measure_image(database);
}

} // namespace

Result<Replacement> Replacement::prepare(Connection& from, Connection& to)
{
    if (sqlite3_backup* const copying = sqlite3_backup_init(to.handle(), "main", from.handle(), "main"))
        return Replacement(copying);
    // SQLite leaves the error of a failed start in the target connection, not in the source.
    return std::unexpected(convert_sql_error(sqlite3_extended_errcode(to.handle()), sqlite3_errmsg(to.handle())));
}

Result<Replacement> Replacement::begin(Connection& live, Connection& successor)
{
    TRY(successor.follow_data_of(live));
    auto replacement = TRY(prepare(successor, live));
    // No page is copied yet, but the lock is taken.
    if (const int outcome = sqlite3_backup_step(replacement.m_copying.get(), 0); outcome != SQLITE_OK)
        return std::unexpected(convert_sql_error(outcome, sqlite3_errstr(outcome)));
    return replacement;
}

Result<void> Replacement::finish()
{
    // -1 asks for all remaining pages in one step, so only SQLITE_DONE means a complete copy.
    const int outcome = sqlite3_backup_step(m_copying.get(), -1);
    // Ends the backup before returning, which frees both connections. The handle is null
    // afterwards, so `finish` is for one call.
    m_copying.reset();
    if (outcome != SQLITE_DONE)
        return std::unexpected(convert_sql_error(outcome, sqlite3_errstr(outcome)));
    return {};
}

void Replacement::Undo::operator()(sqlite3_backup* copying) const
{
    sqlite3_backup_finish(copying); // after a copy that was not finished, it may call that a success
}

Result<void> copy_database(Connection& from, Connection& to)
{
    auto copying = TRY(Replacement::prepare(from, to));
    return copying.finish();
}

Result<std::size_t> measure_image(Connection& database)
{
    return database.value<std::size_t>("SELECT page_count*page_size FROM pragma_page_count, pragma_page_size");
}

Result<std::string> build_image(std::size_t most_bytes, const std::function<Result<void>(Connection&)>& fill)
{
    std::string image;
    Result<std::size_t> size;
    // The string is not zeroed first, so untouched room stays untouched. The callback can only
    // return a length, hence `size` carries the error out; `fill` must not throw through here.
    image.resize_and_overwrite(most_bytes, [&](char* room, std::size_t) {
        prefer_large_pages(room, most_bytes);
        size = build_in({room, most_bytes}, fill);
        return size.value_or(0);
    });
    if (!size)
        return std::unexpected(size.error());
    return image;
}

void mark_for_plain_journal(std::string& image)
{
    constexpr std::size_t write_version = 18;
    constexpr std::size_t read_version = 19;
    // The header check also guarantees 100 bytes, so both positions exist. 1 stands for the
    // rollback journal, 2 would be WAL.
    if (is_database_image(image))
        image[write_version] = image[read_version] = 1;
}

bool is_database_image(std::string_view bytes)
{
    // The explicit 16 keeps the closing zero byte, which belongs to the signature.
    constexpr std::string_view signature("SQLite format 3\0", 16);
    constexpr std::size_t header_size = 100;
    return bytes.size() >= header_size && bytes.starts_with(signature);
}

} // namespace tendora
