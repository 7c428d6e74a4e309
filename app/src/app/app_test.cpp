/*
 * Tests what surrounds the screens: first setup, login, lock, logout, permissions and closing, and
 * then the start from a data folder. ProgramTest runs whole pictures against a simulated clock and
 * changes the database directly, as another computer would; the next picture has to take over
 * settings, shift, roles and permissions from there. Approvals are checked for ending with the
 * screen, the lock or the administrator's role. StartTest works with real files in temporary
 * folders and passes them through open_store and init_app.
 */
#include "app/arranque.h"
#include "app/instalacion.h"
#include "app/marco.h"
#include "app/salida.h"
#include "comun/archivos.h"
#include "db/base/ajustes.h"
#include "db/caja/caja.h"
#include "db/respaldos/copias.h"
#include "db/usuarios/usuarios.h"
#include "estado/caja.h"
#include "estado/config.h"
#include "estado/reportes.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mundo/carpeta.h"
#include "servicios/asistencia.h"
#include "servicios/efectivo.h"
#include "servicios/exportar.h"
#include "servicios/sesion.h"
#include "web_admin/backend.h"

#include <fmt/format.h>
#include <gtest/gtest-spi.h>

namespace tendora {
namespace {

// Leaves the drawer out of it, so no question about opening it gets between the steps of a test.
class ProgramTest : public TillTest {
protected:
    ProgramTest() { app.settings.open_drawer = false; }
};

// Nothing tells the app to reload: the picture itself notices the saved change. The half-typed
// footer is not part of what was saved and must survive the reload.
TEST_F(ProgramTest, SettingsSavedElsewhereHoldFromTheNextPictureAndLeaveWhatIsTyped)
{
    show(Screen::Configuracion);
    till.fill("Pie del ticket", "Vuelva pronto");
    ASSERT_TRUE(save_settings(app.db, rosa, {{"lock_minutes", "17"}}));
    till.picture();
    EXPECT_EQ(app.settings.lock_minutes, 17);
    EXPECT_EQ(till.field("Pie del ticket")->text, "Vuelva pronto");
}

TEST_F(ProgramTest, ACutMadeElsewhereShowsInTheBarAndAtTheLogin)
{
    const Id shift = open_shift(app.db, rosa, 0).value();
    // The shift was opened in the database alone, so the app is handed it here. Its closing below
    // is left for the picture to find out.
    app.shift = get_open_shift(app.db).value();
    till.picture();
    EXPECT_FALSE(till.shows("Sin turno abierto"));

    ASSERT_TRUE(close_shift(app.db, rosa, everybodys_pin, {.shift_id = shift, .counted = 0}));
    till.picture();
    EXPECT_TRUE(till.shows("Sin turno abierto")) << till.everything();
    app.user.reset();
    till.picture();
    EXPECT_TRUE(till.shows("No hay turno abierto: al entrar se registra el dinero inicial.")) << till.everything();
}

// The setup form keeps what was entered when the PINs differ, so just the second PIN is typed
// again. No user may exist after the refused attempt.
TEST_F(ProgramTest, ANewShopGetsItsFirstAdministrator)
{
    ASSERT_TRUE(app.db.run("DELETE FROM users"));
    app.user.reset();
    till.picture();
    till.type("Ropa Lupita"); // the first field has the keyboard
    till.fill("Tu nombre", "maría luz");
    till.fill("NIP", "482193");
    till.fill("Repite el NIP", "482194");
    till.click("Comenzar");
    EXPECT_TRUE(till.shows("Los NIP no coinciden.")) << till.everything();
    EXPECT_EQ(count_users(app.db), 0);

    till.click("Hombre");
    till.fill("Repite el NIP", "482193");
    till.press(Key::enter);
    // The name was typed in lower case and is stored with capitals; the greeting follows the
    // choice of Hombre.
    EXPECT_EQ(status(), "Bienvenido, María Luz");
    EXPECT_EQ(app.settings.business_name, "Ropa Lupita");
    EXPECT_TRUE(app.user->is_admin() && app.user->male);
    EXPECT_TRUE(till.shows("Iniciar turno"));
}

// A PIN without a chosen name is refused even if it is correct. After a wrong one the field is
// emptied but the name stays chosen, so the next attempt needs nothing but typing.
TEST_F(ProgramTest, LoginAsksForTheRightPin)
{
    begin_shift();
    begin_logout(app);
    till.picture();
    till.type("123456");
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("Elige tu nombre."));

    till.click("Ana");
    till.fill("NIP", "999999");
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("NIP incorrecto."));
    EXPECT_EQ(till.field("NIP")->text, "");
    EXPECT_TRUE(till.selected("Ana"));

    till.type("123456"); // the field still has the keyboard
    till.press(Key::enter);
    EXPECT_EQ(app.user, ana);
    EXPECT_TRUE(till.shows("Bienvenida, Ana")) << till.everything();
    // A single entry: the two refused attempts are not recorded as logins.
    EXPECT_EQ(audited("entrada"), std::vector<std::string>{"Ana"});
    till.wait(7);
    EXPECT_FALSE(till.shows("Bienvenida, Ana"));
}

TEST_F(ProgramTest, NinePeopleWithFullNamesLeaveTheLoginsButtonInSight)
{
    till.context().set_screen({1100, 680});
    // Rosa and Ana are the first two people, so the loop ends with nine. The button is checked
    // after each addition, and it has to be visible in full, not just in part.
    for (int i = 3; i <= 9; ++i) {
        const std::string name = fmt::format("María Guadalupe Hernández Villanueva {}", i);
        ASSERT_TRUE(create_user(app.db, rosa, name, "7391", "empleada"));
        app.user.reset();
        till.picture();
        const Drawn* enter = till.find("Entrar (Enter)");
        ASSERT_TRUE(enter) << till.everything();
        EXPECT_EQ(enter->seen, enter->rect) << i;
    }
}

TEST_F(ProgramTest, AnAdministratorsShortPinHasToBeReplaced)
{
    // Without a WHERE the same four-digit PIN goes to both, so the role alone explains why Rosa
    // has to replace hers and Ana does not.
    ASSERT_TRUE(app.db.run("UPDATE users SET pin_hash=?1", cheap_pin_hash("4821")));
    begin_shift();
    log_in(ana, "4821");
    EXPECT_FALSE(till.shows("Cambiar mi NIP"));
    log_in(rosa, "4821");
    EXPECT_TRUE(till.shows("Cambiar mi NIP"));
}

// Five minutes are 300 seconds, counted from the last input. The movement after 200 seconds starts
// the count again: 299 seconds later the till is still open, and one more second locks it.
TEST_F(ProgramTest, LocksWhenNobodyUsesIt)
{
    begin_shift();
    app.settings.lock_minutes = 5;
    open_screen(app, Screen::Inventario);
    app.temp_auth = TempAuthorization{.admin = rosa, .screen = Screen::Inventario};
    till.picture();
    app.modal = CashMovementDialog{.reason = "Bolsas"};
    // Answers at once that no file was chosen, so that creating the choosers opens no window of
    // the system.
    set_file_dialog_for_tests([](const FileQuestion&) { return ChosenFile(std::nullopt); });
    app.config.import.chooser.emplace(FileQuestion{}, nullptr);
    app.config.backups.chooser.emplace(FileQuestion{}, nullptr);
    set_file_dialog_for_tests({});
    till.wait(200);
    till.move({700, 300});
    till.wait(299);
    EXPECT_FALSE(app.locked);
    // With nobody touching anything no input would cause a new picture, so the program has to ask
    // for one in time to lock.
    EXPECT_LE(till.context().seconds_to_next_picture(), 1); // wakes by itself
    till.wait(1);
    EXPECT_TRUE(till.shows("Caja bloqueada"));
    EXPECT_FALSE(app.temp_auth);
    EXPECT_FALSE(app.config.import.chooser || app.config.backups.chooser) << "they would lie on top of the lock";
    EXPECT_EQ(audited("bloqueo"), std::vector<std::string>{"Sin usar 5 minutos"});

    till.type("111111");
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("NIP incorrecto."));
    till.type(everybodys_pin);
    till.press(Key::enter);
    EXPECT_FALSE(app.locked);
    EXPECT_EQ(app.screen, Screen::Inventario);
    // The lock covers the open dialog and keeps it: the same person finds the typed reason again.
    EXPECT_EQ(till.field("Motivo")->text, "Bolsas") << till.everything();
    // Unlocking is not recorded as a login.
    EXPECT_TRUE(audited("entrada").empty());

    app.drawer_reason = "cambio"; // an administrator's window, not for the next person
    till.picture();
    till.wait(301);
    till.click("Entrar con otra persona");
    EXPECT_TRUE(till.shows_part("La caja se bloqueó porque no se usó en 5 minutos."));
    log_in(ana);
    EXPECT_EQ(app.user, ana);
    // Another person takes over, so what was pending for the one before has to go.
    EXPECT_FALSE(app.drawer_reason);
}

// The input that wakes a sleeping computer arrives in the same picture as the long jump in time.
// The lock must come first and swallow it, or the click would land on a button of the lock and the
// typed digit would count as a wrong PIN.
TEST_F(ProgramTest, WhatWakesTheComputerMeetsTheLock)
{
    constexpr double a_night = 9 * 3600;
    begin_shift();
    till.wait(a_night);
    // Remembers where the button lies while the lock is shown, so the later click aims exactly at
    // it.
    const Vec other_person = till.find("Entrar con otra persona")->rect.center();
    till.type(everybodys_pin);
    till.press(Key::enter);
    ASSERT_FALSE(app.locked);

    till.push({.kind = InputEvent::Kind::move, .at = other_person});
    till.push({.kind = InputEvent::Kind::button, .down = true});
    till.push({.kind = InputEvent::Kind::button, .down = false});
    till.push_text("5");
    till.push_key(Key::enter);
    // One picture for everything pushed above, with the whole night passing just before it.
    till.picture(a_night);
    EXPECT_TRUE(app.locked && app.user) << till.everything();
    EXPECT_FALSE(till.shows("NIP incorrecto."));
    EXPECT_EQ(till.field("NIP")->text, "");
}

// Opens three windows under Rosa's approval and ends that approval in three ways: dropped, by the
// loss of her role, and by the lock. Ana may see the reports herself, so the screen has to stay
// while the window goes.
TEST_F(ProgramTest, NoWindowOutlivesTheRightToIt)
{
    const TestFolder folder;
    ASSERT_TRUE(write_file(folder / "bitacora.xlsx", "x"));
    set_file_dialog_for_tests([&](const FileQuestion&) { return ChosenFile(folder / "bitacora.xlsx"); });
    app.data_dir = folder.path();
    begin_shift();
    app.user = ana;
    ASSERT_TRUE(set_setting(app.db, "perm_reports", "1")); // the screen itself stays open
    const auto set_role = [&](std::string_view role) {
        ASSERT_TRUE(app.db.run("UPDATE users SET role=?2 WHERE id=?1", rosa.id, role));
    };
    const auto lock_and_unlock = [&] {
        // One second past the limit, whatever number of minutes is set.
        till.wait(60. * static_cast<double>(app.settings.lock_minutes) + 1);
        till.type(everybodys_pin);
        till.press(Key::enter);
    };

    const std::pair<std::string_view, std::function<void()>> windows[] = {
        {"Quién trabajó", [&] { open_attendance_dialog(app, local_today()); }},
        {"Guardar Excel", [&] { start_audit_export(app); }},
        {"Modificar el reporte", [&] { app.reports.report_correction = ReportCorrection{.target_id = 1}; }},
    };
    for (const auto& [window, open] : windows)
        for (int end = 0; end < 3; ++end) {
            app.screen = Screen::Reportes;
            app.temp_auth = TempAuthorization{.admin = rosa, .screen = app.screen};
            open();
            till.picture();
            EXPECT_TRUE(till.shows(window)) << till.everything();
            end == 0 ? app.temp_auth.reset() : end == 1 ? set_role("empleada") : lock_and_unlock();
            till.picture();
            EXPECT_TRUE(app.screen == Screen::Reportes && !app.locked);
            EXPECT_FALSE(till.shows(window)) << end;
            // Rosa has to be an administrator again, or the next round's approval would not hold.
            set_role("admin");
        }
    // The replacement outlives the fixture unless it is taken back, and it refers to the local
    // folder.
    set_file_dialog_for_tests({});
}

// An approval holds as long as the administrator who gave it is one. Getting the role back does
// not revive it, so the PIN is asked for again; the lock ends it as well.
TEST_F(ProgramTest, TheCutsFiguresAreHiddenAgainWithTheApproval)
{
    begin_shift();
    app.user = ana;
    show(Screen::Caja);
    const auto reveal = [&] {
        till.click("Ver información");
        till.type(everybodys_pin);
        till.press(Key::enter);
        EXPECT_TRUE(till.shows("Detalle del turno")) << till.everything();
    };
    reveal();
    ASSERT_TRUE(app.db.run("UPDATE users SET role='empleada' WHERE id=?1", rosa.id));
    till.picture();
    EXPECT_FALSE(till.shows("Detalle del turno"));

    ASSERT_TRUE(app.db.run("UPDATE users SET role='admin' WHERE id=?1", rosa.id));
    reveal();
    till.wait(60. * static_cast<double>(app.settings.lock_minutes) + 1);
    till.type(everybodys_pin);
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("Corte de caja")) << till.everything();
    EXPECT_FALSE(till.shows("Detalle del turno"));
}

// Zero switches the lock off. Read as a limit, it would be reached at once; here over eleven days
// pass.
TEST_F(ProgramTest, NeverLocksWithZeroMinutes)
{
    begin_shift();
    app.settings.lock_minutes = 0;
    till.wait(1e6);
    EXPECT_FALSE(app.locked);
}

TEST_F(ProgramTest, AClosedScreenOpensWithAnAdministratorsPin)
{
    begin_shift();
    app.user = ana;
    till.picture();
    till.click("Inventario");
    EXPECT_TRUE(till.shows("Autorización de administración"));
    EXPECT_EQ(app.screen, Screen::Cobrar);
    till.press(Key::f7); // the dialog has the keys
    EXPECT_EQ(app.screen, Screen::Cobrar);

    till.type(everybodys_pin);
    till.press(Key::enter);
    EXPECT_EQ(app.screen, Screen::Inventario) << till.everything();
    // Ana stays logged in, but while the approval lasts what she does counts as done by Rosa.
    EXPECT_EQ(get_acting_user(app), rosa);
    EXPECT_TRUE(till.shows("Autorizó: Rosa"));

    // The approval is tied to the screen it was given for, so leaving that screen ends it.
    till.press(Key::f3);
    EXPECT_EQ(app.screen, Screen::Tickets);
    EXPECT_EQ(get_acting_user(app), ana);
    EXPECT_FALSE(app.temp_auth);
}

// The keyboard starts among the controls of the screen and not in the menu: the second Tab already
// reaches the button that begins the cut.
TEST_F(ProgramTest, TheKeyboardBeginsOnTheScreen)
{
    begin_shift();
    till.press(Key::f7);
    till.press(Key::tab); // the amounts
    till.press(Key::tab);
    till.press(Key::enter);
    EXPECT_TRUE(app.cash.cut.started) << till.everything();
}

TEST_F(ProgramTest, AScreenClosesWhenThePermissionIsGone)
{
    begin_shift();
    app.user = ana;
    ASSERT_TRUE(set_setting(app.db, "perm_reports", "1"));
    till.click("Reportes");
    EXPECT_EQ(app.screen, Screen::Reportes);
    ASSERT_TRUE(set_setting(app.db, "perm_reports", "0"));
    // No click is needed: the picture finds the permission gone and goes back to Cobrar.
    till.picture();
    EXPECT_EQ(app.screen, Screen::Cobrar);
}

// may_close does more than answer: with a shift open and somebody at work it also raises the
// question that the next picture shows. Dismissing the question permits nothing, so the next
// attempt asks again.
TEST_F(ProgramTest, AsksForTheCutBeforeAnybodyLeaves)
{
    EXPECT_TRUE(may_close(app)); // no shift
    begin_shift();
    EXPECT_FALSE(may_close(app));
    till.picture();
    EXPECT_TRUE(till.shows_part("cerrar la aplicación sin hacer el corte"));
    till.press(Key::esc);
    EXPECT_FALSE(may_close(app)); // asks again
    till.picture();
    till.click("Cerrar la aplicación");
    EXPECT_TRUE(app.closing && may_close(app));

    // Taken back so that the test can go on with logging out.
    app.closing = false;
    till.click("Cerrar sesión");
    EXPECT_TRUE(till.shows_part("cerrar sesión sin hacer el corte"));
    till.click("Ir a Caja y corte");
    EXPECT_EQ(app.screen, Screen::Caja);
    till.click("Cerrar sesión");
    // The text is now there twice; index 1 picks the second one, in the question.
    till.click("Cerrar sesión", 1);
    EXPECT_FALSE(app.user);
    EXPECT_TRUE(may_close(app)); // nobody is at work
}

TEST_F(ProgramTest, ALogoutWaitsForTheEndOfThePicture)
{
    // A long name lies in memory of its own. If the user were removed in the middle of the
    // picture, whatever still draws the name would read freed memory.
    constexpr std::string_view name =
        "María de los Ángeles Guadalupe Hernández"; // too long to lie in the string itself
    ASSERT_TRUE(app.db.run("UPDATE users SET name=?2 WHERE id=?1", rosa.id, name));
    for (const std::string_view button : {"Cerrar sesión (cambio de turno)", "Cerrar sesión"}) {
        app.user = rosa;
        // Notes typed for the cut belong to the person leaving and must not wait for the next one.
        app.cash.cut.notes = "Billete roto";
        show(Screen::Caja);
        till.click(button);
        EXPECT_FALSE(app.user) << button;
        EXPECT_TRUE(till.shows("¿Quién va a usar la caja?")) << "at once, without another picture";
        EXPECT_EQ(app.cash.cut.notes, "");
    }
}

// Losing the role and being deactivated both end an approval Rosa gave, without touching Ana's
// session. For Rosa's own session they differ: without the role she loses the screen but stays
// logged in, and deactivated she is logged out.
TEST_F(ProgramTest, RightsEndWhenTheStoreSaysSo)
{
    const auto change_rosa = [&](std::string_view role, bool active) {
        ASSERT_TRUE(app.db.run("UPDATE users SET role=?2, active=?3 WHERE id=?1", rosa.id, role, active));
        till.picture();
    };
    begin_shift();
    app.user = ana;
    for (const auto& [role, active] : {std::pair("empleada", true), {"admin", false}}) {
        enter_with_authorization(Screen::Usuarios);
        change_rosa(role, active);
        EXPECT_FALSE(app.temp_auth) << role;
        EXPECT_EQ(app.screen, Screen::Cobrar);
        EXPECT_EQ(app.user, ana);
        change_rosa("admin", true);
    }

    app.user = rosa;
    show(Screen::Usuarios);
    change_rosa("empleada", true);
    EXPECT_EQ(app.screen, Screen::Cobrar);
    EXPECT_TRUE(till.shows("Empleada"));

    till.press(Key::f8);
    change_rosa("empleada", false);
    EXPECT_FALSE(app.user || app.modal.is_open());
    EXPECT_TRUE(till.shows("El usuario de Rosa ya no está activo."));

    log_in(ana);
    // A deleted user is treated like a deactivated one: the session ends with the next picture.
    ASSERT_TRUE(app.db.run("DELETE FROM users WHERE id=?1", ana.id));
    till.picture();
    EXPECT_FALSE(app.user);
}

// Passes when the helper reports one failure whose message contains the given text. That text is
// on the screen, so a failed click also tells what could be seen instead.
TEST_F(ProgramTest, AClickOnWhatIsNotThereFailsTheTest)
{
    EXPECT_NONFATAL_FAILURE(till.click("Hacer corte"), "Sin turno abierto");
    EXPECT_NONFATAL_FAILURE(till.fill("Fondo", "1"), "Sin turno abierto");
}

// An untouched folder is a first start and gets no database just from being looked at. After
// choose_till the same folder opens as a till.
TEST(StartTest, FindsTheShopAgain)
{
    const TestFolder folder;
    const OpenedStore first = open_store(folder.path()).value();
    EXPECT_EQ(first.mode, Mode::FirstRun);
    EXPECT_FALSE(std::filesystem::exists(folder / "tendora.db"));

    App newcomer(open_memory_database().value());
    newcomer.data_dir = folder.path();
    ASSERT_TRUE(choose_till(newcomer));
    {
        const auto app = init_app(open_store(folder.path()).value());
        EXPECT_EQ(app->mode, Mode::Till);
        ASSERT_TRUE(create_user(app->db, {}, "Rosa", "482193", "admin"));
    }
    OpenedStore again = open_store(folder.path()).value();
    EXPECT_EQ(count_users(again.db), 1);
}

TEST(StartTest, ADamagedStoreIsLeftAlone)
{
    const TestFolder folder;
    const std::string damaged(8192, 'x');
    ASSERT_TRUE(write_file(folder / "tendora.db", damaged));
    const auto app = init_app(open_store(folder.path()).value());
    // Neither the failed opening nor the start of the app may change a byte of the file.
    EXPECT_EQ(read_file(folder / "tendora.db"), damaged);

    const TestDriver window([&](Ui& ui) { update_app(*app, ui); });
    EXPECT_TRUE(window.shows("Tendora no pudo abrir tus datos"));
    EXPECT_TRUE(window.shows_part("Tus datos no se tocaron."));
    EXPECT_TRUE(may_close(*app));
}

// An empty file without backups is taken as a new store. Once a backup exists, an empty, damaged
// or missing file is reported as a loss, and the message names the backup to return to.
TEST(StartTest, AStoreThatWasLostIsNoNewShop)
{
    const TestFolder folder;
    const std::filesystem::path store = folder / "tendora.db";
    const auto start = [&] { return open_store(folder.path()).value(); };
    ASSERT_TRUE(write_file(store, ""));
    std::filesystem::path backup;
    {
        OpenedStore cut_short = start();
        EXPECT_EQ(cut_short.error, std::nullopt);
        backup = back_up_now(cut_short.db, (folder / "respaldos").string()).value();
    }
    const auto expect_way_back = [&](std::string_view state) {
        const std::string error = start().error.value_or("");
        EXPECT_TRUE(error.contains(backup.filename().string() + " (0 ventas; última venta: ninguna)"))
            << state << error;
    };
    ASSERT_TRUE(write_file(store, ""));
    expect_way_back("empty: ");
    // The message must come before any attempt to open, which could turn the empty file into a new
    // database.
    EXPECT_EQ(std::filesystem::file_size(store), 0u);
    ASSERT_TRUE(write_file(store, std::string(8192, 'x')));
    expect_way_back("damaged: ");
    ASSERT_TRUE(std::filesystem::remove(store));
    expect_way_back("gone: ");

    // Copying the backup into the place of the store is enough to start normally.
    std::filesystem::copy_file(backup, store);
    EXPECT_EQ(start().error, std::nullopt);

    // What emptied the store may have cut off its copy too.
    ASSERT_TRUE(write_file(store, ""));
    std::filesystem::resize_file(backup, 8192);
    EXPECT_TRUE(start().error.value_or("").contains("Cierra el programa y avisa."));
}

} // namespace
} // namespace tendora
