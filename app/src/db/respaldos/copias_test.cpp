/*
 * Makes real backups in a temporary folder, with the clock set by hand, and mostly judges them by
 * the file names left there and the number of sales inside. The longer tests play whole stories: a
 * damaged store, a new computer on the old one's folder, restores back and forth. In these the
 * order of steps matters, since each run compares the store with the copy that the run before
 * left. The shorter ones put empty files in place where the names alone decide.
 */
#include "comun/archivos.h"
#include "comun/fechas.h"
#include "db/base/ajustes.h"
#include "db/base/bitacora.h"
#include "db/respaldos/carpetas.h"
#include "db/respaldos/copias.h"
#include "db/respaldos/lista.h"
#include "db/respaldos/respaldos.h"
#include "db/ventas/cancelacion.h"
#include "pruebas/almacen/almacen.h"
#include "pruebas/mundo/carpeta.h"

#include <algorithm>

namespace tendora {
namespace {

namespace fs = std::filesystem;

// Every test starts on Thursday 5 March 2026 at 10:15, which is why `today` can be a fixed name.
// The clock is released at the end, or the time would reach into the tests that follow.
class Copies : public CashTest {
protected:
    Copies() { set_clock_for_tests(DateTime{{2026, 3, 5}, 10, 15, 0}); }
    ~Copies() override { set_clock_for_tests({}); }

    void sell()
    {
        ASSERT_TRUE(db.run("INSERT INTO sales(shift_id,user_id,created_at,kind,total) VALUES(1,1,'','contado',1)"));
    }
    // The check answers with a text such as "2 ventas; última venta: …", and stoi reads the number
    // it begins with.
    static int sales_in(const fs::path& backup) { return std::stoi(check_backup_file(backup).value()); }

    static void put(const fs::path& place, const Texts& names)
    {
        ASSERT_TRUE(create_folders(place));
        for (const std::string& name : names)
            ASSERT_TRUE(create_empty_file(place / name, Access::Everybody));
    }
    static Texts names_in(const fs::path& place) { return list_file_names(place).value(); }

    TestFolder folder;
    const std::string usb = folder / "usb" / "respaldos";
    const std::string today = "tendora_2026-03-05.db";
};

TEST_F(Copies, AreMadeOnceADayUnlessForced)
{
    const fs::path web = folder / "bitacora.db";
    const auto run = [&](bool force) { return run_daily_backups(db, Texts{usb}, force, web).at(0).made.value(); };
    // The web database doesn't exist yet, so the folder holds the day's copy and no subfolder for
    // it.
    EXPECT_TRUE(run(false));
    EXPECT_EQ(names_in(usb), Texts{today});
    EXPECT_EQ(fs::status(fs::path(usb) / today).permissions(), fs::perms::owner_read | fs::perms::owner_write);

    sell();
    ASSERT_TRUE(open_light_database(web));
    set_clock_for_tests(DateTime{{2026, 3, 5}, 20, 0, 0});
    // The new sale doesn't get into the copy and the noted time stays at 10:15, because the day's
    // copy is there already.
    EXPECT_FALSE(run(false));
    EXPECT_EQ(sales_in(fs::path(usb) / today), 0);
    EXPECT_EQ(get_setting(db, "respaldo_ultimo"), "2026-03-05 10:15:00");

    EXPECT_TRUE(run(true));
    EXPECT_EQ(sales_in(fs::path(usb) / today), 1);
    EXPECT_EQ(names_in(fs::path(usb) / "pagina-celular"), Texts{today});
    EXPECT_EQ(get_setting(db, "respaldo_ultimo"), "2026-03-05 20:00:00");
}

TEST_F(Copies, AFolderThatFailsKeepsNoOtherFromItsCopy)
{
    // "archivo" is a file, so no folder can be made below it.
    put(folder.path(), {"archivo"});
    const std::string blocked = folder / "archivo" / "respaldos";
    const auto results = run_daily_backups(db, Texts{blocked, usb}, false, std::nullopt);
    EXPECT_EQ(get_setting(db, "respaldo_falla"), blocked + ": " + message(results.at(0).made));
    EXPECT_EQ(names_in(usb), Texts{today});

    // A run without the blocked folder has no failure to report, and so empties the note.
    run_daily_backups(db, Texts{usb}, false, std::nullopt);
    EXPECT_EQ(get_setting(db, "respaldo_falla"), "");
}

enum class Place { Table, Index };

/// The date stands in both. Here a bit of the one turns over; a second time, it turns back.
void damage_a_sales_date(const fs::path& store, Place place)
{
    std::string bytes = read_file(store).value();
    // Searched without its first digit, because that is the byte to be changed: '2' becomes '3'
    // and back, and the search finds the place both times. In the table the kind follows the date,
    // which tells the row from the index entry.
    const std::string_view date = "026-03-05 09:00:00";
    const std::size_t found = place == Place::Index ? bytes.rfind(date) : bytes.find(std::string(date) + "contado");
    ASSERT_NE(found, std::string::npos);
    bytes[found - 1] ^= 1;
    ASSERT_TRUE(write_file(store, bytes));
}

TEST_F(Copies, ADamagedStoreSpoilsNoSoundCopy)
{
    const fs::path store = fs::path(usb).parent_path() / "tienda.db";
    ASSERT_TRUE(create_folders(store.parent_path()));
    // Opens the store anew for each run, so that the damage done to the file in between is read.
    const auto run = [&](bool force) {
        Db shop = open_light_database(store).value();
        return message(run_daily_backups(shop, Texts{usb}, force, std::nullopt).at(0).made);
    };
    {
        Db shop = open_light_database(store).value();
        ASSERT_TRUE(shop.run("INSERT INTO sales(shift_id,user_id,created_at,kind,total)"
                             " VALUES(1,1,'2026-03-05 09:00:00','contado',1)"));
    }
    EXPECT_EQ(run(false), "");
    // With the day's own copy this makes 40, ten more than the newest 30. A pruning would remove
    // eight of them, so the list of names below would show it.
    for (int ago = 1; ago < 40; ++ago)
        put(usb, {"tendora_" + date_in_days(-ago) + ".db"});
    Texts names = names_in(usb);

    const std::string refusal =
        "Los datos de la caja están dañados. En " + usb + " hay un respaldo bueno: " + today +
        " (1 ventas; última venta: 05/03/2026 09:00). Restáuralo en Configuración > Respaldos.";
    damage_a_sales_date(store, Place::Index); // the sale of the morning's copy can't be found
    EXPECT_EQ(run(true), refusal);
    damage_a_sales_date(store, Place::Index);
    damage_a_sales_date(store, Place::Table);
    EXPECT_EQ(run(true), refusal);
    // The failure noted by the run before makes this one try again, as if it were forced.
    EXPECT_EQ(run(false), refusal) << "although the morning's copy is there";
    names.emplace_back(damaged_backup);
    EXPECT_EQ(names_in(usb), names) << "nothing was pruned";
    EXPECT_EQ(sales_in(fs::path(usb) / today), 1);

    // Builds the index anew from the table, so the two agree again and the copy passes the check.
    ASSERT_TRUE(open_light_database(store)->run("REINDEX"));
    EXPECT_EQ(run(false), "");
    Db shop = open_light_database(store).value();
    EXPECT_EQ(get_setting(shop, "respaldo_falla"), "");
}

TEST_F(Copies, ANewComputerKeepsTheNewestCopyOfTheOldOne)
{
    const auto sell_at = [](Db& shop, std::string_view moment) {
        ASSERT_TRUE(shop.run("INSERT INTO sales(shift_id,user_id,created_at,kind,total) VALUES(1,1,?1,'contado',1)",
                             moment));
    };
    const auto cut = [&](Db& shop) {
        EXPECT_EQ(run_daily_backups(shop, Texts{usb}, true, std::nullopt).at(0).made, true);
    };
    // Two cuts of one growing store: the second holds all that the first did, so nothing is set
    // aside.
    sell_at(db, "2026-03-05 09:00:00");
    cut(db);
    const std::string yesterday = folder / "ayer.db";
    fs::copy_file(fs::path(usb) / today, yesterday);
    sell_at(db, "2026-03-05 10:00:00");
    cut(db);
    EXPECT_EQ(names_in(usb), Texts{today});

    // The old one is dead; the new one sells before anybody restores.
    Db shop = open_light_database(folder / "tienda.db").value();
    add_staff(shop);
    ASSERT_TRUE(write_audit(shop, rosa.id, "turno", "Abrió"));
    sell_at(shop, "2026-03-05 10:10:00");
    cut(shop);
    const std::string kept = "otros_datos_2026-03-05_101500.db";
    // The day's copy held the old computer's two sales, which the new store has never had, so it
    // was renamed before the new one took its place.
    EXPECT_EQ(names_in(usb), (Texts{kept, today}));
    EXPECT_EQ(sales_in(fs::path(usb) / kept), 2);
    EXPECT_EQ(read_other_data(shop), "2 ventas; última venta: 05/03/2026 10:00");
    EXPECT_EQ(list_backups(Texts{usb}, [](auto&) { return ""; }).at(1).label,
              "jue 5 mar 2026, 10:15 (otros datos)");

    // What the restore replaces is kept as well; a deleted ticket lies in the bin.
    ASSERT_TRUE(restore_backup(shop, rosa, fs::path(usb) / kept, folder / "respaldos"));
    // The folder's copy now holds the 10:10 sale, which the restored store lacks, so it is set
    // aside at 19:00. The cut after the deletion adds no further file.
    set_clock_for_tests(DateTime{{2026, 3, 5}, 19});
    cut(shop);
    ASSERT_TRUE(delete_ticket(shop, rosa, 2));
    cut(shop);
    const std::string sold_before = "otros_datos_2026-03-05_190000.db";
    EXPECT_EQ(names_in(usb), (Texts{kept, sold_before, today}));
    EXPECT_EQ(read_other_data(shop), "") << "the restore has told of it";

    // An older backup than the one that would be replaced: the sales since are nowhere else.
    set_clock_for_tests(DateTime{{2026, 3, 5}, 20});
    Db late = open_light_database(folder / "otra.db").value();
    ASSERT_TRUE(restore_backup(late, rosa, yesterday, folder / "otros respaldos"));
    cut(late);
    // The copy set aside at 20:00 has the 10:00 sale in its bin, so the one of 10:15 is an earlier
    // state of it and goes. The 10:10 sale isn't in it, so the one of 19:00 stays.
    EXPECT_EQ(names_in(usb), (Texts{sold_before, "otros_datos_2026-03-05_200000.db", today}));
    EXPECT_EQ(sales_in(fs::path(usb) / "otros_datos_2026-03-05_200000.db"), 1) << "and one in the bin";

    // Two tills that go on sharing the folder don't fill it.
    for (int minute = 1; minute < 7; ++minute) {
        set_clock_for_tests(DateTime{{2026, 3, 5}, 20, minute});
        Db& till = minute % 2 == 1 ? shop : late;
        sell_at(till, now_timestamp());
        cut(till);
    }
    // The one of 19:00, the newest kept copy of each till, and the day's own. Each cut sets the
    // other till's copy aside and removes that till's previous one.
    EXPECT_EQ(names_in(usb).size(), 4U);
}

TEST_F(Copies, ARestoreLeavesTheDaysSalesInEveryFolder)
{
    Db shop = open_light_database(folder / "tienda.db").value();
    add_staff(shop);
    const fs::path own_folder = folder / "respaldos";
    const auto sell_and_back_up = [&](int minute, int sales) {
        set_clock_for_tests(DateTime{{2026, 3, 5}, 18, minute});
        for (int sale = 0; sale < sales; ++sale)
            ASSERT_TRUE(shop.run("INSERT INTO sales(shift_id,user_id,created_at,kind,total)"
                                 " VALUES(1,1,?1,'contado',1)",
                                 now_timestamp()));
        for (const auto& result : run_daily_backups(shop, Texts{own_folder, usb}, true, std::nullopt))
            EXPECT_EQ(message(result.made), "");
    };
    sell_and_back_up(0, 1);
    const fs::path old = back_up_now(shop, (folder / "a mano").string()).value();
    // The store now has 21 sales, while the copy made by hand has one.
    sell_and_back_up(1, 20);

    ASSERT_TRUE(restore_backup(shop, rosa, old, own_folder));
    sell_and_back_up(2, 0);
    sell_and_back_up(3, 1);
    // The time in the name is that of the run that set the file aside, 18:02, and not that of its
    // last sale. The USB folder has no copy from before the restore, so the 21 sales had to be
    // kept there.
    const std::string kept = "otros_datos_2026-03-05_180200.db";
    EXPECT_EQ(names_in(usb), (Texts{kept, today}));
    EXPECT_EQ(sales_in(fs::path(usb) / kept), 21);
    const std::string before = "antes_de_restaurar_2026-03-05_180100.db";
    EXPECT_EQ(names_in(own_folder), (Texts{before, today})) << "which holds them already";

    // The day's own copy grows on; the way back keeps what was sold since, and not a second time what it brings.
    ASSERT_TRUE(restore_backup(shop, rosa, fs::path(usb) / today, own_folder));
    sell_and_back_up(4, 0);
    EXPECT_EQ(names_in(usb), (Texts{kept, today}));
    // Goes back to the 21 sales. The sale made at 18:03 isn't among them, so the USB folder's copy
    // is set aside in its turn.
    ASSERT_TRUE(restore_backup(shop, rosa, own_folder / before, own_folder));
    sell_and_back_up(5, 0);
    EXPECT_EQ(names_in(usb), (Texts{kept, "otros_datos_2026-03-05_180500.db", today}));
    EXPECT_EQ(sales_in(fs::path(usb) / today), 21);
}

TEST_F(Copies, AClockFarBackKeepsTheCopyJustMade)
{
    put(usb, {"tendora_2026-03-05.db"});
    for (int ago = 0; ago < 500; ++ago)
        put(usb, {"tendora_" + date_in_days(-ago - 1) + ".db"});
    // Today's copy is now the oldest file, and its month comes after more than twelve others. The
    // rule for months would remove it at once; it stays only because it was just written.
    set_clock_for_tests(DateTime{{1970, 1, 1}, 0, 0, 9});
    EXPECT_TRUE(run_daily_backups(db, Texts{usb}, false, std::nullopt).at(0).made.value());
    EXPECT_EQ(sales_in(fs::path(usb) / "tendora_1970-01-01.db"), 0);
}

TEST_F(Copies, TheStoresOwnFolderFollowsIt)
{
    struct Case {
        std::string noted, listed, expected;
    };
    // In turn: the former folder is replaced where it stands, though it is spelled with other
    // slashes; with nothing noted before, only the note is written; a former folder that isn't
    // listed changes nothing; and a new one that is listed already isn't listed twice.
    for (const auto& [noted, listed, expected] : {
             Case{"/a/respaldos", "/nube/respaldos;/a//respaldos/;/usb", "/nube/respaldos;/b/respaldos;/usb"},
             {"", "/a/respaldos;/usb", "/a/respaldos;/usb"},
             {"/a/respaldos", "/usb", "/usb"},
             {"/a/respaldos", "/b/respaldos;/a/respaldos", "/b/respaldos"},
         }) {
        ASSERT_TRUE(set_setting(db, "respaldos_propios", noted));
        ASSERT_TRUE(set_setting(db, "backup_dirs", listed));
        EXPECT_EQ(follow_data_folder(db, "/b/respaldos"), listed != expected);
        EXPECT_EQ(get_setting(db, "backup_dirs"), expected);
        EXPECT_EQ(get_setting(db, "respaldos_propios"), "/b/respaldos");
    }
}

TEST_F(Copies, EveryRunRemovesWhatWasCutOff)
{
    // The day's copy is there, so this run writes none, yet the drafts go. The two that stay are
    // no backup names even without their ending.
    put(usb, {today, today + ".tmp", "tendora_2026-03-01.db.tmp", "tendora_2026-03-01.db.tmp-journal",
              "tendora_manual_2026-03-02_090000.db.tmp", "carta.db.tmp", "tendora_notas.db.tmp"});
    run_daily_backups(db, Texts{usb}, false, std::nullopt);
    EXPECT_EQ(names_in(usb), (Texts{"carta.db.tmp", today, "tendora_notas.db.tmp"}));
}

TEST_F(Copies, ThirtyDaysAndTwelveMonthsAreKept)
{
    // None of these is a daily copy: two have another prefix, one names a day that doesn't exist,
    // and one has more text after the day.
    Texts kept{"antes_de_restaurar_2020-01-01_000000.db", "tendora_2020-02-30.db", "tendora_2020-03-01 copia.db",
               "tendora_manual_2020-01-01_000000.db"};
    put(usb, kept);
    for (int ago = 0; ago < 500; ++ago) {
        const std::string day = date_in_days(-ago);
        put(usb, {"tendora_" + day + ".db"});
        // Compared as text, "2025-03-01" comes after "2025-03", so that month still counts; it is
        // the twelfth back from February 2026.
        if (ago < 30 || (day.ends_with("-01") && day >= "2025-03"))
            kept.push_back("tendora_" + day + ".db");
    }
    ASSERT_TRUE(prune_daily_backups(usb, today));
    std::ranges::sort(kept);
    EXPECT_EQ(names_in(usb), kept);
}

TEST_F(Copies, ByHand)
{
    EXPECT_EQ(message(back_up_now(db, "  ")), "Escribe una carpeta de respaldo.");
    // "USB" alone is a relative path and is refused before any folder is made.
    EXPECT_TRUE(message(back_up_now(db, "USB")).starts_with("Escribe la ruta completa"));
    sell();
    const fs::path copy = back_up_now(db, usb).value();
    EXPECT_EQ(copy, fs::path(usb) / "tendora_manual_2026-03-05_101500.db");
    EXPECT_EQ(sales_in(copy), 1);
}

TEST_F(Copies, AreSwitchedOnOnce)
{
    ASSERT_TRUE(set_setting(db, "auto_backup", "0"));
    const std::vector<fs::path> clouds{"/nube/a", "/nube/b"};
    // "/nube//a/" is the same folder as "/nube/a", so only /nube/b is added, and the spelling
    // already in the list stays.
    EXPECT_EQ(enable_cloud_backups_once(db, Texts{"/datos", "/nube//a/"}, clouds).value(), Texts{"/nube/b"});
    EXPECT_EQ(get_setting(db, "backup_dirs"), "/datos;/nube//a/;/nube/b");
    EXPECT_EQ(get_setting(db, "auto_backup"), "1");
    // The second call changes nothing, although it is given an empty list: the audit log below has
    // a single entry.
    EXPECT_EQ(enable_cloud_backups_once(db, Texts{}, clouds).value(), std::nullopt);
    EXPECT_EQ(audited("respaldos"), Texts{"Respaldos diarios encendidos en: /datos;/nube//a/;/nube/b"});
}

TEST_F(Copies, AreListedNewestFirst)
{
    // Only the first three are listed. The others are a draft, names without a full time or with
    // another prefix, and one with an hour of 25.
    put(folder / "b", {today, "tendora_manual_2026-03-05_101500.db", "antes_de_restaurar_2026-03-08_070509.db",
                       today + ".tmp", "tendora_manual_2026-03-05.db", "antes_de_restaurar_2026-03-05_1015.db",
                       "antes_de_actualizar_v14_2026-03-05_101500.db", "tendora_manual_2026-03-05_251500.db"});
    put(folder / "a", {today});
    Texts shown;
    for (const BackupEntry& entry : list_backups(Texts{folder / "b", folder / "no está", folder / "a"},
                                                 [](const fs::path& place) { return place.filename().string(); }))
        shown.push_back(entry.label + " en " + entry.place);
    // Daily copies have no time and stand before the one of 10:15 on the same day. Folder a comes
    // before b although b was given first, and the folder that doesn't exist is passed over.
    EXPECT_EQ(shown, (Texts{"dom 8 mar 2026, 07:05 (antes de restaurar) en b", "jue 5 mar 2026 en a",
                            "jue 5 mar 2026 en b", "jue 5 mar 2026, 10:15 (hecho a mano) en b"}));
}

} // namespace
} // namespace tendora
