#include "web/datos/espejo.h"

#include "comun/imagen.h"
#include "web/base/registro.h"
#include "web/datos/lector.h"

#include <sqlite3.h>

namespace tendora::web {
namespace {

/// In one read: a copy made in steps starts over with every key typed at the till.
Result<Connection> copy_into_memory(const std::filesystem::path& till_db)
{
    TillReader till = TRY(open_till_reader_quietly(till_db));
    till.wait_when_busy(3000);
    Connection copy = TRY(Connection::open(":memory:", SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX));
    TRY(copy_database(till, copy));
    return copy;
}

Result<MirrorImage> make_clean_image(const std::filesystem::path& till_db)
{
    Connection copy = TRY(copy_into_memory(till_db));
    const auto version = TRY(copy.value<std::int64_t>("PRAGMA user_version"));
    TRY(copy.run_batch("PRAGMA temp_store=MEMORY; PRAGMA journal_mode=OFF")); // a copy that fails is dropped
    // The recycle bin keeps the hashes of deleted users, and freed pages keep whatever stood in them.
    TRY(copy.run_batch("UPDATE users SET pin_hash='';"
                       "UPDATE trash_rows SET val='' WHERE col='pin_hash';"
                       "DELETE FROM draft;"
                       "DELETE FROM settings WHERE key IN ('backup_dirs','printer');"
                       "UPDATE settings SET value='0' WHERE key IN ('auto_backup','open_drawer','print_ticket');"
                       "VACUUM;"));
    std::string image = TRY(take_image(copy));
    return MirrorImage{std::move(image), version};
}

std::unexpected<Unavailable> report_mirror_error(const AppError& error)
{
    log_error("Copia para la laptop: {}", error.text);
    return std::unexpected(Unavailable("No se pudo preparar la copia de los datos. Intenta de nuevo."));
}

} // namespace

WebResult<MirrorImage> export_mirror(const std::filesystem::path& till_db)
{
    auto mirror = make_clean_image(till_db);
    if (!mirror)
        return report_mirror_error(mirror.error());
    return std::move(*mirror);
}

} // namespace tendora::web
