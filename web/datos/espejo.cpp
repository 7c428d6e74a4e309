#include "web/datos/espejo.h"

#include "comun/imagen.h"
#include "web/base/registro.h"
#include "web/datos/lector.h"

#include <algorithm>
#include <array>

namespace tendora::web {
namespace {

constexpr std::array<std::string_view, 4> tables_with_secrets{"users", "trash_rows", "draft", "settings"};

Result<void> attach_for_reading(Connection& copy, const std::string& till_db)
{
    std::string uri = "file:";
    for (const unsigned char byte : till_db)
        uri += fmt::format("%{:02X}", byte);
    copy.wait_when_busy(3000);
    return copy.run("ATTACH ?1 AS till", uri + "?mode=ro");
}

/// Leaves them in `temp`, which is no part of the image.
Result<void> clean_tables_with_secrets(Connection& copy)
{
    for (const std::string_view table : tables_with_secrets)
        TRY(copy.run_batch(fmt::format("CREATE TEMP TABLE {0} AS SELECT * FROM till.{0}", table)));
    return copy.run_batch(
        "UPDATE temp.users SET pin_hash='';"
        "UPDATE temp.trash_rows SET val='' WHERE col='pin_hash';" // of deleted users
        "DELETE FROM temp.draft;"
        "DELETE FROM temp.settings WHERE key IN ('backup_dirs','respaldos_propios','printer');"
        "UPDATE temp.settings SET value='0' WHERE key IN ('auto_backup','open_drawer','print_ticket');");
}

/// What VACUUM does, with the cleaning on the way: only living rows are written, into fresh pages, so the image
/// never holds a secret, nor anything that the till's freed pages still keep. All in one read: a copy made in steps
/// would start over with every key typed at the till. Gives the schema's version.
Result<std::int64_t> vacuum_till_into(Connection& copy)
{
    TRY(copy.run("BEGIN"));
    const auto schema = TRY(copy.values<std::string>(
        "SELECT sql FROM till.sqlite_master WHERE type IN ('table','index') AND name NOT LIKE 'sqlite_%'"
        " ORDER BY type='index', rowid"));
    for (const std::string& statement : schema)
        TRY(copy.run(statement));
    TRY(clean_tables_with_secrets(copy));

    const auto tables =
        TRY(copy.rows(R"(SELECT name, printf('"%w"',name) FROM main.sqlite_master WHERE type='table')",
                      [](const Row& row) { return std::pair(row.text(0), row.text(1)); }));
    for (const auto& [name, quoted] : tables) {
        const char* const source = std::ranges::count(tables_with_secrets, name) ? "temp" : "till";
        TRY(copy.run(fmt::format("INSERT INTO main.{0} SELECT * FROM {1}.{0}", quoted, source)));
    }
    const auto version = TRY(copy.value<std::int64_t>("PRAGMA till.user_version"));
    TRY(copy.run_batch(fmt::format("PRAGMA main.user_version={}; COMMIT", version)));
    return version;
}

Result<MirrorImage> make_clean_image(const std::filesystem::path& till_db)
{
    TillReader till = TRY(open_till_reader_quietly(till_db));
    const std::size_t size = TRY(measure_image(till));
    MirrorImage mirror;
    mirror.image = TRY(build_image(2 * size, [&](Connection& copy) -> Result<void> {
        TRY(attach_for_reading(copy, till.file()));
        mirror.schema_version = TRY(vacuum_till_into(copy));
        return {};
    }));
    return mirror;
}

std::unexpected<Unavailable> report_mirror_error(const AppError& error)
{
    log_error("Copia para la laptop: {}", error.text);
    return std::unexpected(Unavailable(std::string(mirror_failed)));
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
