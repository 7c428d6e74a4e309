#include "db/base/abrir.h"

#include "comun/fechas.h"
#include "comun/imagen.h"
#include "comun/memoria.h"
#include "comun/texto.h"
#include "db/base/ajustes.h"
#include "db/base/bitacora.h"
#include "db/base/esquema.h"
#include "db/base/lecturas.h"

#include <fmt/format.h>
#include <sqlite3.h>

#include <chrono>
#include <cstring>
#include <malloc.h>
#include <string_view>
#include <system_error>
#include <thread>
#include <utility>
#include <vector>

namespace tendora {
namespace {

constexpr int busy_milliseconds = 3000;
constexpr int open_flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX;

/// Programs that open a new file at the same moment refuse each other the change of journal without any waiting.
Result<void> use_write_ahead_log(Db& db)
{
    const auto give_up = std::chrono::steady_clock::now() + std::chrono::seconds(3);
    for (;;) {
        const auto changed = db.run("PRAGMA journal_mode=WAL");
        if (changed || !changed.error().is_sql(SQLITE_BUSY) || std::chrono::steady_clock::now() >= give_up)
            return changed;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

/// Reports read most of the store; by default, SQLite remembers a fiftieth of it.
Result<void> make_room_for_reports(Db& db)
{
    constexpr int cache_bytes = 64 << 20;
    // Another program's write empties that cache. The memory must not go back to the system each time: to fetch it
    // again takes as long as the report itself.
    mallopt(M_TRIM_THRESHOLD, 2 * cache_bytes);
    return db.run(fmt::format("PRAGMA cache_size=-{}", cache_bytes / 1024));
}

/// An older store that holds data is kept as it was before the update.
Result<void> copy_older_store_aside(Db& db, const std::filesystem::path& path)
{
    const bool is_older = TRY(read_user_version(db)) < schema_version;
    const bool has_data =
        TRY(db.value<bool>("SELECT COUNT(*)>0 FROM sqlite_master WHERE type='table' AND name='users'"));
    if (!is_older || !has_data)
        return {};
    return vacuum_into(db, path.parent_path() /
                               fmt::format("antes_de_actualizar_v{}_{}.db", schema_version, file_timestamp()));
}

struct Renaming {
    std::string_view table;
    std::int64_t id;
    std::string before;
    std::string after;
};

Result<std::vector<Renaming>> find_names_to_correct(Db& db)
{
    std::vector<Renaming> renamings;
    for (const std::string_view table : {"users", "customers"}) {
        const auto people = TRY(db.rows(fmt::format("SELECT id, name FROM {}", table),
                                        [](const Row& row) { return std::pair(row.integer(0), row.text(1)); }));
        for (const auto& [id, name] : people)
            if (const std::string proper = proper_case_name(name); !proper.empty() && proper != name)
                renamings.push_back({table, id, name, proper});
    }
    return renamings;
}

std::string describe_renamings(const std::vector<Renaming>& renamings)
{
    std::vector<std::string> examples;
    for (const Renaming& renaming : renamings) {
        if (examples.size() == 5)
            break;
        examples.push_back(fmt::format("\"{}\" -> \"{}\"", renaming.before, renaming.after));
    }
    return fmt::format("Se corrigieron {} nombres con mayúscula inicial. Por ejemplo: {}", renamings.size(),
                       join(examples, ", "));
}

/// Gives names stored before that rule a capital at the start of every word, once in the store's life. Copies the
/// store aside first.
Result<void> fix_name_case_once(Db& db, const std::filesystem::path& path)
{
    constexpr std::string_view done = "nombres_propios";
    if (TRY(is_setting_on(db, done)))
        return {};
    if (!TRY(find_names_to_correct(db)).empty())
        TRY(vacuum_into(db, path.parent_path() / fmt::format("antes_de_corregir_nombres_{}.db", file_timestamp())));

    auto tx = TRY(Transaction::begin(db));
    // While the copy was written, another program may have changed names, or corrected them all.
    if (TRY(is_setting_on(db, done)))
        return {};
    const auto renamings = TRY(find_names_to_correct(db));
    for (const Renaming& renaming : renamings)
        TRY(db.run(fmt::format("UPDATE {} SET name=?2 WHERE id=?1", renaming.table), renaming.id, renaming.after));
    if (!renamings.empty())
        TRY(write_audit(db, std::nullopt, "nombres_propios", describe_renamings(renamings)));
    TRY(set_setting(db, done, "1"));
    return tx.commit();
}

Result<void> use_buffer(Db& db, void* buffer, std::size_t size, std::size_t room, unsigned flags)
{
    const int code = sqlite3_deserialize(db.handle(), "main", static_cast<unsigned char*>(buffer),
                                         static_cast<sqlite3_int64>(size), static_cast<sqlite3_int64>(room), flags);
    if (code != SQLITE_OK)
        return std::unexpected(convert_sql_error(code, sqlite3_errmsg(db.handle())));
    return {};
}

Result<void> load_image(Db& db, std::string_view image)
{
    const std::size_t room = image.size() + image.size() / 8; // else the first new row may move it all
    void* const buffer = sqlite3_malloc64(room);
    if (!buffer)
        return invalid("No hay memoria para abrir los datos.");
    prefer_large_pages(buffer, room);
    std::memcpy(buffer, image.data(), image.size());
    return use_buffer(db, buffer, image.size(), room,
                      SQLITE_DESERIALIZE_FREEONCLOSE | SQLITE_DESERIALIZE_RESIZEABLE);
}

} // namespace

Result<Db> open_database(const std::filesystem::path& path)
{
    Db db = TRY(open_light_database(path));
    TRY(make_room_for_reports(db));
    return db;
}

Result<Db> open_light_database(const std::filesystem::path& path)
{
    Db db(TRY(Connection::open(path, open_flags)));
    // The store holds the staff's PIN hashes. Its journal gets the same permissions.
    std::error_code ignored;
    std::filesystem::permissions(path, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write,
                                 ignored);

    db.wait_when_busy(busy_milliseconds);
    TRY(use_write_ahead_log(db));
    TRY(db.hold_to_this_data());
    TRY(db.run("PRAGMA synchronous=FULL"));
    TRY(copy_older_store_aside(db, path));
    TRY(migrate_schema(db));
    TRY(fix_name_case_once(db, path));
    return db;
}

Result<Db> open_database_for_reading(const std::filesystem::path& path)
{
    Db db(TRY(Connection::open(path, SQLITE_OPEN_READONLY | SQLITE_OPEN_NOMUTEX)));
    db.wait_when_busy(busy_milliseconds);
    return db;
}

Result<Db> open_memory_database()
{
    Db db(TRY(Connection::open(":memory:", open_flags)));
    TRY(migrate_schema(db));
    return db;
}

Result<Db> open_received_copy(std::string image, const std::function<Result<void>(Db&)>& install_change_log)
{
    if (!is_database_image(image))
        return invalid("La copia de los datos llegó incompleta. Intenta otra vez.");
    mark_for_plain_journal(image);

    Db db(TRY(Connection::open(":memory:", open_flags)), true);
    TRY(load_image(db, image));
    if (const std::int64_t version = TRY(read_user_version(db)); version != schema_version)
        return invalid(fmt::format("La caja del negocio tiene otra versión del programa (datos v{}, esta app usa "
                                   "v{}). Actualicen las dos al mismo ejecutable.",
                                   version, schema_version));
    TRY(install_change_log(db));
    constexpr std::size_t read_in_a_blink = 8 << 20;
    if (image.size() > read_in_a_blink)
        db.memory().origin = {std::make_shared<const std::string>(std::move(image)), db.total_changes()};
    return db;
}

Result<Db> open_image_for_reading(const std::string& image)
{
    Db db(TRY(Connection::open(":memory:", open_flags)));
    TRY(use_buffer(db, const_cast<char*>(image.data()), image.size(), image.size(), SQLITE_DESERIALIZE_READONLY));
    return db;
}

} // namespace tendora
