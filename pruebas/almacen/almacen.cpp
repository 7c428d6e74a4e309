/*
 * Helpers for tests that work on a real database: they fill in the staff, read the audit back and
 * copy a whole database into a string.
 */
#include "pruebas/almacen/almacen.h"

#include "comun/imagen.h"

#include <argon2.h>
#include <sqlite3.h>

namespace tendora {

Result<std::string> take_image(Connection& database)
{
    sqlite3_int64 size = 0;
    // SQLite allocated these bytes, so `sqlite3_free` has to release them; the string below is a
    // copy that outlives them.
    const std::unique_ptr<unsigned char, decltype(&sqlite3_free)> bytes(
        sqlite3_serialize(database.handle(), "main", &size, 0), sqlite3_free);
    // Null is reported as lack of memory, since the call itself gives no error code.
    if (!bytes)
        return std::unexpected(convert_sql_error(SQLITE_NOMEM, sqlite3_errstr(SQLITE_NOMEM)));
    std::string image(reinterpret_cast<const char*>(bytes.get()), static_cast<std::size_t>(size));
    mark_for_plain_journal(image);
    return image;
}

std::string cheap_pin_hash(std::string_view pin)
{
    // Argon2 wants at least 8 bytes of salt. As it is fixed, the same PIN gives the same hash each
    // time.
    constexpr std::string_view salt = "sal de mesa";
    char hash[128];
    EXPECT_EQ(
        argon2id_hash_encoded(1, 8, 1, pin.data(), pin.size(), salt.data(), salt.size(), 32, hash, sizeof hash),
        ARGON2_OK);
    return hash;
}

void add_staff(Db& db)
{
    // `ASSERT_TRUE` leaves this function at the first failure, but not its caller, which goes on
    // without the staff.
    for (const User& user : {rosa, ana})
        ASSERT_TRUE(db.run("INSERT INTO users(id,name,pin_hash,role) VALUES(?1,?2,?3,?4)", user.id, user.name,
                           cheap_pin_hash(everybodys_pin), user.role));
}

std::vector<std::string> list_audited(Db& db, std::string_view action)
{
    // A failed query throws at `value()` below, which ends the test instead of passing for an
    // empty audit.
    const auto detail = [](const Row& row) { return row.text(0); };
    return db.rows("SELECT detail FROM audit WHERE action=?1 ORDER BY id", detail, action).value();
}

} // namespace tendora
