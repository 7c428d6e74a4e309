/*
 * Builds stores of chosen schema versions and checks what opening them gives: the version, the
 * rows, the copy set aside, or the message for the user. `make_old_store` migrates over a bare
 * connection, without `open_database`, so a test can begin at an exact version. `make_image`
 * builds on it and returns the file's bytes, which stand for a copy received from the till. Stores
 * lie in a `TestFolder`, where the tests also count the copies by the start of their names.
 */
#include "comun/archivos.h"
#include "comun/fechas.h"
#include "db/base/abrir.h"
#include "db/base/esquema.h"
#include "pruebas/mundo/carpeta.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <algorithm>

namespace tendora {
namespace {

namespace fs = std::filesystem;

const std::string now_version = std::to_string(schema_version);
// One more than this program knows, for a store that a newer program has used.
const std::string next_version = std::to_string(schema_version + 1);

/// A store as the program of that time left it.
void make_old_store(const fs::path& path, std::int64_t version)
{
    // Not through `open_database`, which would bring the file up to date at once.
    Db db(*Connection::open(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE));
    // No waiting for the disk: a store is built for every version, and none of them has to outlive
    // a power cut.
    ASSERT_TRUE(db.run("PRAGMA synchronous=OFF"));
    ASSERT_TRUE(migrate_schema(db, version));
    // Names only columns that version 1 already has, because this runs on every version from there
    // up.
    ASSERT_TRUE(db.run("INSERT INTO users(name,pin_hash,role) VALUES('Ana','x','admin')"));
}

std::string failure(const Result<Db>& opened)
{
    return opened ? "" : display_app_error(opened.error());
}

TEST(Opening, BringsEveryOlderStoreUpToDateWithACopyAside)
{
    // Version 0 is a folder without a file, and the last round is a store newer than the program.
    // Were `schema_version` 20, copies would be expected for 1 to 19 and none for 0, 20 and 21.
    for (std::int64_t version = 0; version <= schema_version + 1; ++version) {
        const TestFolder folder;
        const fs::path path = folder / "tienda.db";
        if (version > schema_version) {
            make_old_store(path, schema_version);
            Db newer(*Connection::open(path, SQLITE_OPEN_READWRITE));
            ASSERT_TRUE(newer.run("PRAGMA user_version=" + next_version));
        } else if (version > 0) {
            make_old_store(path, version);
        }
        auto db = open_database(path);
        ASSERT_TRUE(db) << version << failure(db);
        // A newer store keeps its number: opening must never lower it.
        EXPECT_EQ(read_user_version(*db), std::max(version, schema_version));
        // The user of `make_old_store` must come through the update with `male` at 0; a new store
        // has no users.
        EXPECT_EQ(db->value<int>("SELECT COUNT(*) FROM users WHERE male=0"), version == 0 ? 0 : 1);
        EXPECT_EQ(db->value<std::string>("PRAGMA journal_mode"), "wal");
        const bool copied = version > 0 && version < schema_version;
        EXPECT_EQ(folder.count("antes_de_actualizar_v" + now_version + "_"), copied ? 1 : 0) << version;
        EXPECT_EQ(fs::status(path).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    }
}

TEST(Opening, ChangesNothingWhenTheCopyCannotBeWritten)
{
    const TestFolder folder;
    make_old_store(folder / "tienda.db", 9);
    // The copy's name holds the time to the second, so the clock must stand still for the next
    // line to hit that name.
    set_clock_for_tests(DateTime{{2026, 12, 26}, 9, 41, 0});
    fs::create_directory(folder / ("antes_de_actualizar_v" + now_version + "_2026-12-26_094100.db"));
    EXPECT_EQ(failure(open_database(folder / "tienda.db")), "No se pudo usar el archivo: es una carpeta.");
    set_clock_for_tests({});

    // A bare connection, since `open_database` would try the update again and change what is
    // checked here.
    Db db(*Connection::open(folder / "tienda.db", SQLITE_OPEN_READWRITE));
    EXPECT_EQ(read_user_version(db), 9);
    // The one match is the folder created above.
    EXPECT_EQ(folder.count("antes_de"), 1) << "half a copy was left behind";
}

TEST(Opening, TellsOfADamagedFileAndLeavesItAlone)
{
    const TestFolder folder;
    const std::string text = "Esto es la lista de precios de la tienda, no una base de datos.\n";
    ASSERT_TRUE(write_file(folder / "tienda.db", text));
    EXPECT_EQ(failure(open_database(folder / "tienda.db")),
              "No se pudo leer o guardar en la base de datos (file is not a database). Intenta de nuevo; si sigue, "
              "haz un respaldo y avisa.");
    EXPECT_EQ(read_file(folder / "tienda.db"), text);
}

TEST(Opening, AFullDiskRefusesTheWriteAndKeepsTheRest)
{
    const TestFolder folder;
    Db db = *open_database(folder / "tienda.db");
    ASSERT_TRUE(db.run("INSERT INTO settings(key,value) VALUES('business_name','Ana')"));
    // SQLite does not set this limit below the present size, so 1 becomes the current page count
    // and the file cannot grow.
    ASSERT_TRUE(db.run("PRAGMA max_page_count=1")); // no more than there are

    const auto write = [&]() -> Result<void> {
        auto tx = TRY(Transaction::begin(db));
        // This fits in the pages there are and succeeds; the 100,000 characters that follow do
        // not. Both must be undone together.
        TRY(db.run("UPDATE settings SET value='Eva'"));
        TRY(db.run("INSERT INTO settings(key,value) VALUES('ticket_footer',?1)", std::string(100'000, 'x')));
        return tx.commit();
    };
    const auto written = write();
    ASSERT_FALSE(written);
    EXPECT_EQ(display_app_error(written.error()),
              "No se guardó: el disco de esta computadora está lleno. Libera espacio e intenta de nuevo.");
    // Leaves out a row that this test did not write. "Ana" shows that the change to "Eva" went
    // away with the failed insert.
    EXPECT_EQ(db.value<std::string>("SELECT group_concat(value) FROM settings WHERE key<>'nombres_propios'"),
              "Ana");
    EXPECT_TRUE(db.run("UPDATE settings SET value='Eva' WHERE key='business_name'"));
}

TEST(Opening, CorrectsOldNamesOnce)
{
    const TestFolder folder;
    // Already at the current version, so the copy counted below comes from the names and not from
    // an update.
    make_old_store(folder / "tienda.db", schema_version);
    {
        Db db(*Connection::open(folder / "tienda.db", SQLITE_OPEN_READWRITE));
        // The first name has small initials and two spaces; the second is right already, hence the
        // 1 in the audit text.
        ASSERT_TRUE(db.run("INSERT INTO customers(name,created_at) VALUES('josé  luna',''), ('Eva','')"));
    }
    // The second start must add neither an audit row nor a copy.
    for (int start = 0; start < 2; ++start) {
        Db db = *open_database(folder / "tienda.db");
        EXPECT_EQ(db.value<std::string>("SELECT group_concat(name) FROM customers"), "José Luna,Eva");
        EXPECT_EQ(db.value<std::string>("SELECT group_concat(action||': '||detail) FROM audit"),
                  "nombres_propios: Se corrigieron 1 nombres con mayúscula inicial. Por ejemplo: "
                  "\"josé  luna\" -> \"José Luna\"");
        EXPECT_EQ(folder.count("antes_de_corregir_nombres_"), 1);
        ASSERT_TRUE(db.run("UPDATE customers SET name='eva' WHERE name='Eva' AND ?1=1", start));
    }
}

/// What the till sends to a second computer.
std::string make_image(std::int64_t version)
{
    const TestFolder folder;
    make_old_store(folder / "tienda.db", version);
    {
        Db db(*Connection::open(folder / "tienda.db", SQLITE_OPEN_READWRITE));
        // WAL mode is kept in the file's header, so the image carries it too.
        EXPECT_TRUE(db.run_batch("PRAGMA journal_mode=WAL"));
    }
    // Read after the connection has closed: the last one to close moves the log into the main
    // file, and before that the image could lack pages.
    return *read_file(folder / "tienda.db");
}

TEST(Opening, UsesAReceivedCopy)
{
    const auto install = [](Db& db) { return db.run("CREATE TEMP TABLE cx_log(n)"); };
    auto db = open_received_copy(make_image(schema_version), install);
    ASSERT_TRUE(db) << failure(db);
    EXPECT_TRUE(db->is_remote());
    // The long name needs new pages, so the copy must be able to grow past the size it arrived
    // with.
    EXPECT_TRUE(
        db->run("INSERT INTO users(name,pin_hash,role) VALUES(?1,'x','empleada')", std::string(50'000, 'E')));
    // A temporary table belongs to its connection, so this works only if `install` ran on the one
    // returned.
    EXPECT_TRUE(db->run("INSERT INTO cx_log SELECT id FROM users"));

    // An older copy is refused, not migrated as a file would be.
    EXPECT_EQ(failure(open_received_copy(make_image(13), install)),
              "La caja del negocio tiene otra versión del programa (datos v13, esta app usa v" + now_version +
                  "). Actualicen las dos al mismo ejecutable.");
    const std::string incomplete = "La copia de los datos llegó incompleta. Intenta otra vez.";
    // 99 bytes are one short of SQLite's file header; the next case is long enough but has no such
    // header.
    EXPECT_EQ(failure(open_received_copy(make_image(schema_version).substr(0, 99), install)), incomplete);
    EXPECT_EQ(failure(open_received_copy(std::string(5000, 'x'), install)), incomplete);
    EXPECT_EQ(failure(open_received_copy(make_image(schema_version), [](Db&) { return invalid("no"); })), "no");
}

} // namespace
} // namespace tendora
