#include "app/arranque.h"
#include "app/instalacion.h"
#include "app/marco.h"
#include "app/salida.h"
#include "comun/archivos.h"
#include "db/base/ajustes.h"
#include "db/caja/caja.h"
#include "db/usuarios/usuarios.h"
#include "estado/caja.h"
#include "estado/config.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mundo/carpeta.h"
#include "servicios/efectivo.h"
#include "servicios/sesion.h"
#include "web_admin/backend.h"

#include <gtest/gtest-spi.h>

namespace tendora {
namespace {

class ProgramTest : public TillTest {
protected:
    ProgramTest() { app.settings.open_drawer = false; }
};

TEST_F(ProgramTest, SettingsSavedFromAPhoneHoldFromTheNextPicture)
{
    app.config.form.loaded = true;
    ASSERT_TRUE(save_settings(app.db, rosa, {{"lock_minutes", "17"}}));
    settings_changed = true;
    till.picture();
    EXPECT_EQ(app.settings.lock_minutes, 17);
    EXPECT_FALSE(app.config.form.loaded);
    EXPECT_FALSE(settings_changed);
}

TEST_F(ProgramTest, ACutMadeElsewhereShowsInTheBarAndAtTheLogin)
{
    const Id shift = open_shift(app.db, rosa, 0).value();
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
    EXPECT_EQ(status(), "Bienvenido, María Luz");
    EXPECT_EQ(app.settings.business_name, "Ropa Lupita");
    EXPECT_TRUE(app.user->is_admin() && app.user->male);
    EXPECT_TRUE(till.shows("Iniciar turno"));
}

TEST_F(ProgramTest, LoginAsksForTheRightPin)
{
    begin_shift();
    reset_session(app);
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
    EXPECT_EQ(audited("entrada"), std::vector<std::string>{"Ana"});
    till.wait(7);
    EXPECT_FALSE(till.shows("Bienvenida, Ana"));
}

TEST_F(ProgramTest, AnAdministratorsShortPinHasToBeReplaced)
{
    ASSERT_TRUE(app.db.run("UPDATE users SET pin_hash=?1", cheap_pin_hash("4821")));
    begin_shift();
    log_in(ana, "4821");
    EXPECT_FALSE(till.shows("Cambiar mi NIP"));
    log_in(rosa, "4821");
    EXPECT_TRUE(till.shows("Cambiar mi NIP"));
}

TEST_F(ProgramTest, LocksWhenNobodyUsesIt)
{
    begin_shift();
    app.settings.lock_minutes = 5;
    open_screen(app, Screen::Inventario);
    app.temp_auth = TempAuthorization{.admin = rosa, .screen = Screen::Inventario};
    till.picture();
    app.modal = CashMovementDialog{.reason = "Bolsas"};
    till.wait(200);
    till.move({700, 300});
    till.wait(299);
    EXPECT_FALSE(app.locked);
    EXPECT_LE(till.context().seconds_to_next_picture(), 1); // wakes by itself
    till.wait(1);
    EXPECT_TRUE(till.shows("Caja bloqueada"));
    EXPECT_FALSE(app.temp_auth);
    EXPECT_EQ(audited("bloqueo"), std::vector<std::string>{"Sin usar 5 minutos"});

    till.type("111111");
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("NIP incorrecto."));
    till.type(everybodys_pin);
    till.press(Key::enter);
    EXPECT_FALSE(app.locked);
    EXPECT_EQ(app.screen, Screen::Inventario);
    EXPECT_EQ(till.field("Motivo")->text, "Bolsas") << till.everything();
    EXPECT_TRUE(audited("entrada").empty());

    app.drawer_reason = "cambio"; // an administrator's window, not for the next person
    till.picture();
    till.wait(301);
    till.click("Entrar con otra persona");
    EXPECT_TRUE(till.shows_part("La caja se bloqueó porque no se usó en 5 minutos."));
    log_in(ana);
    EXPECT_EQ(app.user, ana);
    EXPECT_FALSE(app.drawer_reason);
}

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
    EXPECT_EQ(get_acting_user(app), rosa);
    EXPECT_TRUE(till.shows("Autorizó: Rosa"));

    till.press(Key::f3);
    EXPECT_EQ(app.screen, Screen::Tickets);
    EXPECT_EQ(get_acting_user(app), ana);
    EXPECT_FALSE(app.temp_auth);
}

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
    till.picture();
    EXPECT_EQ(app.screen, Screen::Cobrar);
}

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

    app.closing = false;
    till.click("Cerrar sesión");
    EXPECT_TRUE(till.shows_part("cerrar sesión sin hacer el corte"));
    till.click("Ir a Caja y corte");
    EXPECT_EQ(app.screen, Screen::Caja);
    till.click("Cerrar sesión");
    till.click("Cerrar sesión", 1);
    EXPECT_FALSE(app.user);
    EXPECT_TRUE(may_close(app)); // nobody is at work
}

TEST_F(ProgramTest, ALogoutWaitsForTheEndOfThePicture)
{
    constexpr std::string_view name =
        "María de los Ángeles Guadalupe Hernández"; // too long to lie in the string itself
    ASSERT_TRUE(app.db.run("UPDATE users SET name=?2 WHERE id=?1", rosa.id, name));
    for (const std::string_view button : {"Cerrar sesión (cambio de turno)", "Cerrar sesión"}) {
        app.user = rosa;
        app.cash.cut.notes = "Billete roto";
        show(Screen::Caja);
        till.click(button);
        EXPECT_FALSE(app.user) << button;
        EXPECT_TRUE(till.shows("¿Quién va a usar la caja?")) << "at once, without another picture";
        EXPECT_EQ(app.cash.cut.notes, "");
    }
}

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
    ASSERT_TRUE(app.db.run("DELETE FROM users WHERE id=?1", ana.id));
    till.picture();
    EXPECT_FALSE(app.user);
}

TEST_F(ProgramTest, AClickOnWhatIsNotThereFailsTheTest)
{
    EXPECT_NONFATAL_FAILURE(till.click("Hacer corte"), "Sin turno abierto");
    EXPECT_NONFATAL_FAILURE(till.fill("Fondo", "1"), "Sin turno abierto");
}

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
    EXPECT_EQ(read_file(folder / "tendora.db"), damaged);

    const TestDriver window([&](Ui& ui) { update_app(*app, ui); });
    EXPECT_TRUE(window.shows("Tendora no pudo abrir tus datos"));
    EXPECT_TRUE(window.shows_part("Tus datos no se tocaron."));
    EXPECT_TRUE(may_close(*app));
}

} // namespace
} // namespace tendora
