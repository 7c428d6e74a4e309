/*
 * Tests restoring against real store files in a test folder. The live shop is named "La de hoy"
 * and the backup's "La de antes", so reading the name tells which data a connection sees. The
 * cases cover a restore that succeeds, sources that are damaged, foreign, read-only or too new,
 * and other connections at work during or after the replacement. Several also count the files left
 * behind, to show that no draft remains.
 */
#include "comun/archivos.h"
#include "db/base/abrir.h"
#include "db/base/bitacora.h"
#include "db/base/esquema.h"
#include "db/base/lecturas.h"
#include "db/respaldos/rescate.h"
#include "db/respaldos/respaldos.h"
#include "pruebas/mundo/carpeta.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <atomic>
#include <fstream>
#include <thread>

namespace tendora {
namespace {

namespace fs = std::filesystem;

// A plain function, so that it can also be handed to remembered, which the first test uses to look
// at cached values.
Result<std::string> read_shop_name(Db& db)
{
    return db.value<std::string>("SELECT value FROM settings WHERE key='business_name'");
}

class Backups : public testing::Test {
protected:
    // The live store is already open here, as members are initialised before SetUp runs.
    void SetUp() override { set_shop(live, "La de hoy"); }

    static void set_shop(Db& db, std::string_view name)
    {
        // The shop's name goes into a user as well, so that a test can see whether tables other
        // than settings were replaced.
        ASSERT_TRUE(db.run("INSERT INTO settings(key,value) VALUES('business_name',?1)", name));
        ASSERT_TRUE(db.run("INSERT INTO users(name,pin_hash,role) VALUES(?1,'x','admin')", name));
    }

    /// A backup written by the program of that time.
    fs::path make_backup(std::int64_t version)
    {
        const fs::path path = folder / "respaldo.db";
        Db db(*Connection::open(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE));
        // Stops at the given layout, so a restore has to migrate a lower version itself.
        EXPECT_TRUE(migrate_schema(db, version));
        set_shop(db, "La de antes");
        // One sale with a known time: check_backup_file reports it as "1 ventas; última venta:
        // 26/12/2026 19:04".
        EXPECT_TRUE(db.run("INSERT INTO sales(shift_id,user_id,created_at,kind,total) "
                           "VALUES(1,1,'2026-12-26 19:04:11','venta',100)"));
        return path;
    }

    /// What a failing disk leaves of that table.
    void wipe_first_page_of(std::string_view table)
    {
        constexpr int page_size = 4096;
        const auto page =
            live.value<std::int64_t>("SELECT rootpage FROM sqlite_master WHERE name=?1", table).value();
        // Moves the journal's pages into the file and empties it. Otherwise a newer copy of the
        // page in the journal could hide the wiped one.
        ASSERT_TRUE(live.run("PRAGMA wal_checkpoint(TRUNCATE)"));
        std::fstream file(folder / "tienda.db", std::ios::in | std::ios::out | std::ios::binary);
        // SQLite counts pages from 1: page 3 begins at byte 2 * 4096 = 8192.
        ASSERT_TRUE(file.seekp((page - 1) * page_size).write(std::string(page_size, '\0').data(), page_size));
    }

    std::string error_of_restoring(const fs::path& backup, const User& user)
    {
        const auto restored = restore_backup(live, user, backup, folder / "copias");
        // Checked at each call: a restore that is refused must leave the live shop as it was.
        EXPECT_EQ(read_shop_name(live), "La de hoy");
        return restored ? "" : display_app_error(restored.error());
    }

    // Must stand before live, whose initialiser uses the folder; members are destroyed in reverse,
    // so the store closes first.
    TestFolder folder;
    Db live = *open_database(folder / "tienda.db");
    const User admin{.id = 1, .name = "Ana", .role = "admin"};
};

TEST_F(Backups, ReplaceTheWholeStore)
{
    // Layout 10 is an old one, so this restore also runs the migration, which the schema_version
    // check below confirms.
    const fs::path backup = make_backup(10);
    EXPECT_EQ(check_backup_file(backup), "1 ventas; última venta: 26/12/2026 19:04");
    // Puts the old name into the connection's memory. The same call after the restore would return
    // it again if the memory were not forgotten.
    ASSERT_EQ(remembered(live, read_shop_name), "La de hoy");
    std::vector<std::string> alerts;
    attach_alert_sink(live, [&](const std::string& text) { alerts.push_back(text); });
    // A second connection to the same file must see the new data without being opened again.
    Db phone = *open_database(folder / "tienda.db");
    // Neither level exists yet; the restore has to create both.
    const fs::path own_folder = folder / "copias" / "de hoy";

    const auto copy = restore_backup(live, admin, backup, own_folder);

    ASSERT_TRUE(copy) << display_app_error(copy.error());
    EXPECT_EQ(remembered(live, read_shop_name), "La de antes");
    EXPECT_EQ(read_shop_name(phone), "La de antes");
    EXPECT_EQ(live.value<std::string>("SELECT group_concat(name) FROM users"), "La de antes");
    EXPECT_EQ(read_user_version(live), schema_version);
    // The entry is written into the restored data before it replaces the live store, so it arrives
    // together with it.
    EXPECT_EQ(live.value<std::string>("SELECT action||' '||detail FROM audit"),
              "restauracion Desde " + backup.string());
    // The audit entry raises its alert while the restore is still in memory; it is passed on to
    // the live sink once the replacement is finished.
    EXPECT_EQ(alerts.size(), 1U);
    EXPECT_TRUE(live.run("UPDATE sales SET wallet_used=1"));

    Db former(*Connection::open(*copy, SQLITE_OPEN_READWRITE));
    EXPECT_EQ(read_shop_name(former), "La de hoy");
}

TEST_F(Backups, ReplaceADamagedStore)
{
    const fs::path backup = make_backup(schema_version);
    // With the table's root page gone the ordinary VACUUM INTO fails, and write_backup_file falls
    // back to copying pages as they are.
    wipe_first_page_of("sale_items");
    const auto copy = restore_backup(live, admin, backup, folder / "copias");
    ASSERT_TRUE(copy) << display_app_error(copy.error());
    EXPECT_EQ(read_shop_name(live), "La de antes");
    EXPECT_EQ(live.value<std::string>("PRAGMA integrity_check"), "ok");
    Db former = open_database_for_reading(*copy).value();
    // The copy carries the damage along, but settings lies on other pages and can still be read.
    EXPECT_EQ(read_shop_name(former), "La de hoy");
    // The draft was moved to its final name, so one file is left, not two.
    EXPECT_EQ(list_file_names(folder / "copias")->size(), 1U);
}

/// Its disk can be read, but not written; the last sales are still in the journal.
TEST_F(Backups, ADeadComputersOwnStoreIsOnlyRead)
{
    const fs::path disk = folder / "disco";
    ASSERT_TRUE(create_folders(disk));
    {
        Db old = open_light_database(folder / "otra.db").value();
        set_shop(old, "La de antes");
        // Copied while the old store is still open: closing the last connection would merge the
        // journal into the store and delete it.
        for (const char* ending : {"", "-wal"})
            fs::copy_file(folder.path().string() + "/otra.db" + ending,
                          disk / (std::string("tendora.db") + ending));
    }
    for (const char* name : {"tendora.db", "tendora.db-wal"})
        fs::permissions(disk / name, fs::perms::owner_read);
    const std::string before = *read_file(disk / "tendora.db") + *read_file(disk / "tendora.db-wal");
    // The folder is closed to writing too, so SQLite could not create its "-shm" there.
    fs::permissions(disk, fs::perms::owner_read | fs::perms::owner_exec);

    // set_shop makes no sale, so the count is 0 and the latest time is null, shown as "ninguna".
    EXPECT_EQ(check_backup_file(disk / "tendora.db"), "0 ventas; última venta: ninguna");
    const auto copy = restore_backup(live, admin, disk / "tendora.db", folder / "copias");
    ASSERT_TRUE(copy) << display_app_error(copy.error());
    EXPECT_EQ(read_shop_name(live), "La de antes");
    // Still the store and its journal: nothing was created beside them, and the next check shows
    // their bytes unchanged.
    EXPECT_EQ(list_file_names(disk)->size(), 2U);
    EXPECT_EQ(*read_file(disk / "tendora.db") + *read_file(disk / "tendora.db-wal"), before);
    // Gives write permission back, without which the files inside could not be deleted.
    fs::permissions(disk, fs::perms::owner_all);
}

/// README.md says to move the former files away first. Whoever forgets the journal would mix two shops.
TEST_F(Backups, PutInPlaceByHandOpenWithoutTheFormerJournal)
{
    const fs::path backup = make_backup(schema_version);
    const fs::path store = folder / "puesta.db";
    fs::copy_file(backup, store);
    fs::permissions(store, fs::perms::owner_read);
    // The live store is open, so its journal is there to copy; it plays the part of the forgotten
    // one.
    fs::copy_file(folder / "tienda.db-wal", store.string() + "-wal");
    prepare_store_file(store);
    Db opened = open_database(store).value();
    EXPECT_EQ(read_shop_name(opened), "La de antes");
    EXPECT_EQ(opened.value<std::string>("PRAGMA integrity_check"), "ok");
    // The write proves that the permission was added, and it goes into the store's new journal.
    EXPECT_TRUE(opened.run("UPDATE settings SET value='x'"));
    // The header now names a write-ahead journal, so the second call must leave the file where it
    // is.
    prepare_store_file(store); // now the journal is its own
    EXPECT_TRUE(fs::exists(store.string() + "-wal"));
}

TEST_F(Backups, LoseNoSaleThatAPhoneMakesMeanwhile)
{
    const fs::path backup = make_backup(schema_version);
    // Atomic because the test reads it while the thread sells. The refusal is used by the thread
    // alone.
    std::atomic<int> sold = 0;
    std::string refusal;
    const auto sell = [&](const std::stop_token& stop) {
        Db phone = open_light_database(folder / "tienda.db").value();
        while (refusal.empty() && !stop.stop_requested()) {
            auto sale = Transaction::begin(phone);
            if (sale &&
                phone.run("INSERT INTO sales(shift_id,user_id,created_at,kind,total) VALUES(1,1,'','venta',1)"))
                sold += sale->commit().has_value();
            else
                refusal = display_app_error(sale.error());
        }
    };
    std::jthread phone(sell);
    // Waits for three committed sales, so that the restore meets a phone that is already selling.
    while (sold < 3)
        std::this_thread::yield();
    const auto copy = restore_backup(live, admin, backup, folder / "copias");
    phone.request_stop();
    // The count is final after the join.
    phone.join();

    ASSERT_TRUE(copy) << display_app_error(copy.error());
    EXPECT_EQ(live.value<int>("SELECT COUNT(*) FROM sales"), 1) << "the backup's own";
    // Each sale was either committed in time to be in the copy or refused. With 57 commits the
    // copy must hold 57: fewer would be lost sales, more would be uncounted ones.
    EXPECT_EQ(open_database_for_reading(*copy)->value<int>("SELECT COUNT(*) FROM sales"), sold);
}

TEST_F(Backups, RefuseWhatWasBegunBefore)
{
    // Opened before the restore, so this connection belongs to the data that is about to go.
    Db phone = open_light_database(folder / "tienda.db").value();
    ASSERT_TRUE(restore_backup(live, admin, make_backup(schema_version), folder / "copias"));
    const auto refused = Transaction::begin(phone);
    ASSERT_FALSE(refused);
    EXPECT_TRUE(display_app_error(refused.error()).contains("se acaba de restaurar un respaldo"));
    // A write outside a Transaction is refused as well.
    EXPECT_FALSE(write_audit(phone, admin.id, "venta_pagina", "Ticket 7"));
    // The connection that restored goes on working, and so does one opened afterwards.
    EXPECT_TRUE(Transaction::begin(live));
    Db new_phone = open_light_database(folder / "tienda.db").value();
    EXPECT_TRUE(Transaction::begin(new_phone));
}

TEST_F(Backups, ThatCannotBeRestoredChangeNothing)
{
    const auto file = [&](std::string_view content) {
        const fs::path path = folder / "otro.db";
        EXPECT_TRUE(write_file(path, content));
        return path;
    };
    const fs::path sound = make_backup(schema_version);
    const std::string backup = *read_file(sound);
    std::string damaged = backup;
    // Overwrites bytes 8192 to 24575. The header stays whole, so the file still counts as a
    // database and is reported as damaged, not as foreign.
    std::fill(damaged.begin() + 8192, damaged.begin() + 3 * 8192, 'x');
    const std::string unreadable_start = "No se pudo leer o guardar en la base de datos (";

    EXPECT_EQ(error_of_restoring(file(backup), User{.role = "empleada"}),
              "No tienes permiso para cambiar la configuración. Pide autorización a administración.");
    // The permission is checked before anything else, so not even the folder for the copy was
    // made.
    EXPECT_FALSE(fs::exists(folder / "copias"));
    EXPECT_EQ(error_of_restoring(file(damaged), admin), "El respaldo está dañado; elige otro.");
    EXPECT_EQ(error_of_restoring(file("Lista de compras para el lunes, y otras cosas"), admin),
              "Ese archivo no es un respaldo de Tendora.");
    EXPECT_EQ(error_of_restoring(folder / "no existe.db", admin), "No se pudo usar el archivo: no existe.");
    // SQLite takes an empty file for an empty database that passes the integrity check; it is
    // refused because it has no sales table.
    EXPECT_EQ(error_of_restoring(file(""), admin), "Ese archivo no es un respaldo de Tendora.");

    // One that is sound, but cannot be brought up to date.
    {
        Db old(*Connection::open(sound, SQLITE_OPEN_READWRITE));
        // The tables are already of the newest layout, but the number claims 13. The check lets it
        // pass, and the migration then fails in memory, before the live store is touched.
        ASSERT_TRUE(old.run("PRAGMA user_version=13"));
    }
    EXPECT_TRUE(error_of_restoring(sound, admin).starts_with(unreadable_start));
    // The failed restores left no audit entry in the live store.
    EXPECT_EQ(live.value<int>("SELECT COUNT(*) FROM audit"), 0);
}

TEST_F(Backups, OfANewerProgramAreRefused)
{
    const fs::path backup = make_backup(schema_version);
    const std::string newer = "PRAGMA user_version=" + std::to_string(schema_version + 1);
    // One above the program's version, while the live store is still at that version: the backup
    // exceeds the larger of the two.
    ASSERT_TRUE(Connection::open(backup, SQLITE_OPEN_READWRITE)->run(newer));
    EXPECT_TRUE(error_of_restoring(backup, admin).starts_with("Ese respaldo es de una versión más nueva"));

    // With the live store raised to the same number the limit rises by one, and the same backup is
    // accepted.
    ASSERT_TRUE(live.run(newer)); // after a return to the former program, the shop's own backups are like that
    EXPECT_TRUE(restore_backup(live, admin, backup, folder / "copias"));
}

TEST_F(Backups, WithPagesOfAnotherSizeAreRestored)
{
    const fs::path backup = make_backup(schema_version);
    // A new page size takes effect with the VACUUM. As 1024 differs from the live store's, the
    // restore has to rewrite the backup through a scratch file.
    ASSERT_TRUE(Connection::open(backup, SQLITE_OPEN_READWRITE)->run_batch("PRAGMA page_size=1024; VACUUM"));
    const auto copy = restore_backup(live, admin, backup, folder / "copias");
    ASSERT_TRUE(copy) << display_app_error(copy.error());
    EXPECT_EQ(read_shop_name(live), "La de antes");
    // That scratch file uses the draft's path in this folder; just the copy of the former data may
    // remain.
    EXPECT_EQ(list_file_names(folder / "copias")->size(), 1U);
}

} // namespace
} // namespace tendora
