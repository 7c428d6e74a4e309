/*
 * Builds a made-up shop as a draft beside its final path and moves it there once it is complete.
 * The draft gets its schema first and then, in one transaction, staff, settings, history and
 * payments. The first failure ends the work and is what the caller gets back.
 */
#include "muestra/tienda.h"

#include "comun/archivos.h"
#include "comun/nip.h"
#include "db/base/esquema.h"
#include "muestra/historia.h"
#include "muestra/pagos.h"
#include "muestra/surtido.h"

#include <fmt/format.h>
#include <sqlite3.h>

namespace tendora {

namespace {

Result<void> write_staff(Db& db)
{
    // In a new store the ids follow the order of `sample_staff`, starting at 1; the tests check
    // the PINs by that.
    for (const StaffMember& member : sample_staff) {
        const std::string hash = TRY(hash_pin(member.pin));
        TRY(db.run("INSERT INTO users(name,pin_hash,role) VALUES(?1,?2,?3)", member.name, hash, member.role));
    }
    return {};
}

Result<void> write_settings(Db& db, const ShopOptions& options)
{
    TRY(set_setting(db, "business_name", "Ferlo"));
    TRY(set_setting(db, "ticket_header", sample_ticket_header));
    TRY(set_setting(db, "ticket_footer", sample_ticket_footer));
    TRY(set_setting(db, "nombres_propios", "1"));
    for (const auto& [key, value] : options.settings)
        TRY(set_setting(db, key, value));
    return {};
}

Result<void> write_shop(const std::filesystem::path& path, const ShopOptions& options)
{
    Connection file = TRY(Connection::open(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX));
    Db db(std::move(file));
    // A run that breaks off leaves nothing but a draft, so it need not be safe from that.
    TRY(db.run_batch("PRAGMA journal_mode=OFF; PRAGMA synchronous=OFF; PRAGMA cache_size=-200000;"));
    TRY(migrate_schema(db));

    auto tx = TRY(Transaction::begin(db));
    TRY(write_staff(db));
    TRY(write_settings(db, options));
    TRY(History(db, options).write());
    TRY(write_payments(db, options));
    return tx.commit();
}

} // namespace

ShopOptions five_years(SettingPairs settings)
{
    // 150,000 sales over 1,826 days are about 82 a day.
    return {.days = 1826,
            .categories = sample_garments.size(),
            .customers = 5'000,
            .sales = 150'000,
            .layaways = 8'000,
            .paid_staff = 8,
            .shift_open = true,
            .settings = std::move(settings)};
}

ShopOptions ten_years(SettingPairs settings)
{
    // Categories and paid staff stay as they are: 3,652 days and 300,000 sales, but still eight
    // employees.
    ShopOptions shop = five_years(std::move(settings));
    shop.days *= 2;
    shop.customers *= 2;
    shop.sales *= 2;
    shop.layaways *= 2;
    return shop;
}

Result<void> generate_shop(const std::filesystem::path& path, const ShopOptions& options)
{
    std::error_code failure;
    if (std::filesystem::exists(path, failure))
        return invalid(fmt::format("{} ya existe.", path.string()));
    // SQLite would take what an earlier shop of this name left behind for its own.
    for (const char* ending : {"-wal", "-shm", "-journal"})
        TRY(remove_file(path.string() + ending));

    const std::filesystem::path draft = path.string() + ".nueva";
    TRY(remove_file(draft));
    auto written = write_shop(draft, options);
    if (written)
        written = move_into_place(draft, path);
    // The result of this removal is dropped on purpose, so that the caller learns why the shop
    // failed and not how the tidying went.
    if (!written)
        (void)remove_file(draft);
    return written;
}

} // namespace tendora
