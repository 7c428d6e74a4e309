/*
 * Runs the daily, manual and restoring backup calls against a real database file in a temporary
 * folder, with a pretended clock and HOME. The work happens in the background, so a test starts
 * it, waits for the tasks and, where the till itself has to react, draws a picture before it looks
 * at files or the status line. The fixture's date stays fixed unless a test moves it, which is why
 * one file name, `copy`, serves nearly all of them.
 */
#include "comun/archivos.h"
#include "comun/fechas.h"
#include "db/caja/caja.h"
#include "db/respaldos/copias.h"
#include "db/respaldos/respaldos.h"
#include "estado/caja.h"
#include "plataforma/maquina.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mundo/carpeta.h"
#include "servicios/respaldo.h"
#include "servicios/sesion.h"
#include "web_admin/backend.h"

namespace tendora {
namespace {

namespace fs = std::filesystem;

class BackupService : public TillTest {
protected:
    BackupService()
    {
        // Clock and machine are replaced first, so that whatever follows already sees the
        // pretended date and HOME. The settings go through the database and are then read back,
        // which keeps `app.settings` and the stored rows in agreement.
        set_clock_for_tests(DateTime{{2026, 3, 5}, 10, 15, 0});
        set_machine_for_tests(PretendedMachine{{{"HOME", folder.path()}}});
        app.data_dir = folder.path();
        app.db = open_light_database(folder / "tendora.db").value();
        add_staff(app.db);
        EXPECT_TRUE(save_settings(app.db, rosa, {{"lock_minutes", "0"}, {"open_drawer", "0"}}));
        reload_settings(app);
    }
    ~BackupService() override
    {
        // A task still running may use the folder and the pretended machine. It has to end before
        // both are taken back here, and before the members are destroyed after this body.
        wait_for_tasks();
        set_machine_for_tests({});
        set_clock_for_tests({});
    }

    void finish_backups()
    {
        // Waiting only ends the work; the picture after it lets the till take up the result and
        // show a message.
        wait_for_tasks();
        till.picture();
    }

    TestFolder folder;
    // Named after the pretended day. It is built from `folder`, so it must be declared after it.
    const fs::path copy = folder / "respaldos/tendora_2026-03-05.db";
};

TEST_F(BackupService, TheFirstStartSwitchesThemOn)
{
    // Lies under the pretended HOME, so the first start finds it and makes a second copy there.
    ASSERT_TRUE(create_folders(folder / "Dropbox"));
    app.settings.auto_backup = false;
    start_daily_backups(app);
    finish_backups();
    EXPECT_TRUE(check_backup_file(copy));
    EXPECT_TRUE(check_backup_file(folder / "Dropbox/Tendora - respaldos" / copy.filename()));
    EXPECT_EQ(status(), "");
}

TEST_F(BackupService, LooksAgainEveryHalfHourUnlessSwitchedOff)
{
    run_daily_backup(app, false);
    finish_backups();
    ASSERT_TRUE(fs::remove(copy));
    // Half an hour is 1800 seconds: after 1700 nothing may have happened, and the next picture is
    // due within the remaining 100. The 101 seconds further down then cross the limit.
    till.wait(1700);
    finish_backups();
    EXPECT_FALSE(fs::exists(copy));
    EXPECT_LE(till.context().seconds_to_next_picture(), 100) << "also when nobody touches the till";
    till.wait(101);
    finish_backups();
    ASSERT_TRUE(fs::remove(copy));

    // `force` repeats a copy that exists, but does not overrule the setting.
    app.settings.auto_backup = false;
    run_daily_backup(app, true);
    finish_backups();
    EXPECT_FALSE(fs::exists(copy));
}

TEST_F(BackupService, TheCopyAfterACutHoldsItAlsoWhenAnotherWasUnderWay)
{
    begin_shift(500'00);
    ASSERT_TRUE(create_folders(copy.parent_path()));
    {
        // Holds the first copy back until the end of this block, so that the cut falls while it is
        // under way.
        const FolderLock slow_folder(copy.parent_path());
        run_daily_backup(app, false);
        show(Screen::Caja);
        app.cash.cut.started = true;
        till.picture();
        till.fill("Efectivo contado", "500");
        till.click("Hacer corte y cerrar turno");
        till.type(everybodys_pin);
        till.press(Key::enter);
        EXPECT_FALSE(app.shift) << till.everything();
        EXPECT_TRUE(daily_backup_is_running(app));
    }
    wait_for_tasks(); // no further picture: the program ends
    // The counted cash is stored by the cut, so finding it proves that the copy was made, or made
    // again, afterwards.
    EXPECT_EQ(open_database_for_reading(copy)->value<Cents>("SELECT counted_cash FROM shifts"), 500'00);
}

TEST_F(BackupService, SoDoesTheCopyAfterACutFromAPhone)
{
    begin_shift(500'00);
    run_daily_backup(app, false);
    finish_backups();
    TillBackend phone(open_light_database(folder / "tendora.db").value());
    ASSERT_TRUE(phone.close_shift_from_web(rosa.id, everybodys_pin, app.shift->id, 500'00, 500'00, ""));
    // The shift was closed over another connection. The till notices in this picture and starts
    // the copy; without it, the wait in `finish_backups` would come too early.
    till.picture();
    finish_backups();
    EXPECT_EQ(open_database_for_reading(copy)->value<Cents>("SELECT counted_cash FROM shifts"), 500'00);
}

TEST_F(BackupService, ACopyOfTheProgramsFolderLeavesTheShopsBackupsAlone)
{
    start_daily_backups(app);
    finish_backups();
    // Brings the write-ahead log into the main file, the only one that is copied below.
    ASSERT_TRUE(app.db.run("PRAGMA wal_checkpoint(TRUNCATE)"));
    app.data_dir = folder / "copia";
    ASSERT_TRUE(create_folders(app.data_dir));
    fs::copy_file(folder / "tendora.db", app.data_dir / "tendora.db");
    // If it came back, the copied program would have written into the shop's folder.
    ASSERT_TRUE(fs::remove(copy));
    app.db = open_light_database(app.data_dir / "tendora.db").value();
    reload_settings(app);
    start_daily_backups(app);
    finish_backups();
    EXPECT_FALSE(fs::exists(copy));
    EXPECT_TRUE(check_backup_file(app.data_dir / "respaldos" / copy.filename()));
}

TEST_F(BackupService, AFailureIsShownOnceADay)
{
    // `tendora.db` is a file, so no folder can be made beneath it and each run fails.
    const std::string blocked = folder / "tendora.db/respaldos";
    app.settings.backup_dirs = {blocked};
    const auto status_after_a_run = [&] {
        app.status.reset();
        run_daily_backup(app, false);
        finish_backups();
        return status();
    };
    const std::string shown = status_after_a_run();
    EXPECT_TRUE(shown.starts_with("No se pudo guardar el respaldo del día en " + blocked + ": ")) << shown;
    EXPECT_EQ(status_after_a_run(), "");
    // One second into the next day is enough: the limit goes by the date, not by 24 hours.
    set_clock_for_tests(DateTime{{2026, 3, 6}, 0, 0, 1});
    EXPECT_EQ(status_after_a_run(), shown);
}

TEST_F(BackupService, AnAdministratorHearsOfABackupWithOtherData)
{
    {
        // Another database leaves the day's copy in the same folder, with a sale that the till
        // does not have. The till's own forced run then meets it.
        Db old_till = open_light_database(folder / "otra.db").value();
        ASSERT_TRUE(old_till.run("INSERT INTO sales(shift_id,user_id,created_at,kind,total)"
                                 " VALUES(1,1,'2026-03-05 10:00:00','contado',1)"));
        ASSERT_TRUE(run_daily_backups(old_till, app.settings.backup_dirs, true, {}).at(0).made);
    }
    begin_shift();
    run_daily_backup(app, true);
    constexpr std::string_view told = "Se conservó un respaldo con otros datos. Está en Configuración > Respaldos.";
    // Another message may hold the status line first, so the notice gets up to 30 seconds to
    // appear.
    const auto hears = [&](const User& user) {
        log_in(user);
        finish_backups();
        for (int second = 0; second < 30 && status() != told; ++second)
            till.wait(1);
        return status() == told;
    };
    EXPECT_FALSE(hears(ana));
    EXPECT_TRUE(hears(rosa));

    show(Screen::Configuracion);
    till.click("Respaldos");
    till.click("Entendido");
    EXPECT_FALSE(till.shows("Entendido"));
}

TEST_F(BackupService, TheMorningsFailureWaitsForWhoeverLogsIn)
{
    begin_shift();
    // Nobody is logged in when the backup fails, so the message has to be kept until Ana arrives.
    app.user.reset();
    app.settings.backup_dirs = {folder / "tendora.db/respaldos"};
    run_daily_backup(app, false);
    finish_backups();
    log_in(ana);
    for (int second = 0; second < 30 && !till.shows_part("No se pudo guardar el respaldo"); ++second)
        till.wait(1);
    EXPECT_TRUE(till.shows_part("No se pudo guardar el respaldo")) << till.everything();
}

TEST_F(BackupService, ACopyByHandIsRestored)
{
    auto copying = start_manual_backup(app, folder / "a mano");
    copying.wait();
    // Made before the shift begins; restoring it must therefore make the open shift disappear.
    const fs::path by_hand = copying.poll()->value();
    begin_shift();

    auto restoring = start_restore(app, rosa, by_hand);
    restoring.wait();
    // The time in the name is the pretended 10:15:00.
    EXPECT_EQ(restoring.poll()->value(), folder / "respaldos/antes_de_restaurar_2026-03-05_101500.db");
    EXPECT_EQ(get_open_shift(app.db).value(), std::nullopt);
}

} // namespace
} // namespace tendora
