#include "app/arranque.h"
#include "app/instalacion.h"
#include "app/marco.h"
#include "comun/archivos.h"
#include "db/base/ajustes.h"
#include "db/usuarios/usuarios.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mundo/carpeta.h"
#include "servicios/sesion.h"

namespace tendora {
namespace {

class ProgramTest : public TillTest {
protected:
    ProgramTest() { app.settings.open_drawer = false; }

    void log_in(std::string_view name, std::string_view pin = everybodys_pin)
    {
        window.click(name);
        window.type(pin);
        window.press(Key::enter);
    }

    TestDriver window{[this](Ui& ui) { update_app(app, ui); }};
};

TEST_F(ProgramTest, ANewShopGetsItsFirstAdministrator)
{
    ASSERT_TRUE(app.db.run("DELETE FROM users"));
    app.user.reset();
    window.picture();
    window.type("Ropa Lupita"); // the first field has the keyboard
    window.fill("Tu nombre", "maría luz");
    window.fill("NIP", "482193");
    window.fill("Repite el NIP", "482194");
    window.click("Comenzar");
    EXPECT_TRUE(window.shows("Los NIP no coinciden.")) << window.everything();
    EXPECT_EQ(count_users(app.db), 0);

    window.click("Hombre");
    window.fill("Repite el NIP", "482193");
    window.press(Key::enter);
    EXPECT_EQ(status(), "Bienvenido, María Luz");
    EXPECT_EQ(app.settings.business_name, "Ropa Lupita");
    EXPECT_TRUE(app.user->is_admin() && app.user->male);
    EXPECT_TRUE(window.shows("Iniciar turno"));
}

TEST_F(ProgramTest, LoginAsksForTheRightPin)
{
    begin_shift();
    reset_session(app);
    window.picture();
    window.type("123456");
    window.press(Key::enter);
    EXPECT_TRUE(window.shows("Elige tu nombre."));

    window.click("Ivet");
    window.fill("NIP", "999999");
    window.press(Key::enter);
    EXPECT_TRUE(window.shows("NIP incorrecto."));
    EXPECT_EQ(window.field("NIP")->text, "");
    EXPECT_TRUE(window.selected("Ivet"));

    window.type("123456"); // the field still has the keyboard
    window.press(Key::enter);
    EXPECT_EQ(app.user, ivet);
    EXPECT_TRUE(window.shows("Bienvenida, Ivet")) << window.everything();
    EXPECT_EQ(audited("entrada"), std::vector<std::string>{"Ivet"});
    window.wait(7);
    EXPECT_FALSE(window.shows("Bienvenida, Ivet"));
}

TEST_F(ProgramTest, AnAdministratorsShortPinHasToBeReplaced)
{
    ASSERT_TRUE(app.db.run("UPDATE users SET pin_hash=?1", hash_pin("4821").value()));
    begin_shift();
    reset_session(app);
    window.picture();
    log_in("Ivet", "4821");
    EXPECT_FALSE(window.shows("Cambiar mi NIP"));
    reset_session(app);
    window.picture();
    log_in("Nerea", "4821");
    EXPECT_TRUE(window.shows("Cambiar mi NIP"));
}

TEST_F(ProgramTest, LocksWhenNobodyUsesIt)
{
    begin_shift();
    app.settings.lock_minutes = 5;
    open_screen(app, Screen::Inventario);
    app.temp_auth = TempAuthorization{.admin = nerea, .screen = Screen::Inventario};
    window.picture();
    app.modal = CashMovementDialog{.reason = "Bolsas"};
    window.wait(200);
    window.move({700, 300});
    window.wait(299);
    EXPECT_FALSE(app.locked);
    EXPECT_LE(window.context().seconds_to_next_picture(), 1); // wakes by itself
    window.wait(1);
    EXPECT_TRUE(window.shows("Caja bloqueada"));
    EXPECT_FALSE(app.temp_auth);
    EXPECT_EQ(audited("bloqueo"), std::vector<std::string>{"Sin usar 5 minutos"});

    window.type("111111");
    window.press(Key::enter);
    EXPECT_TRUE(window.shows("NIP incorrecto."));
    window.type(everybodys_pin);
    window.press(Key::enter);
    EXPECT_FALSE(app.locked);
    EXPECT_EQ(app.screen, Screen::Inventario);
    EXPECT_EQ(window.field("Motivo")->text, "Bolsas") << window.everything();
    EXPECT_TRUE(audited("entrada").empty());

    app.drawer_reason = "cambio"; // an administrator's window, not for the next person
    window.picture();
    window.wait(301);
    window.click("Entrar con otra persona");
    EXPECT_TRUE(window.shows_part("La caja se bloqueó porque no se usó en 5 minutos."));
    log_in("Ivet");
    EXPECT_EQ(app.user, ivet);
    EXPECT_FALSE(app.drawer_reason);
}

TEST_F(ProgramTest, NeverLocksWithZeroMinutes)
{
    begin_shift();
    app.settings.lock_minutes = 0;
    window.wait(1e6);
    EXPECT_FALSE(app.locked);
}

TEST_F(ProgramTest, AClosedScreenOpensWithAnAdministratorsPin)
{
    begin_shift();
    app.user = ivet;
    window.picture();
    window.click("Inventario");
    EXPECT_TRUE(window.shows("Autorización de administración"));
    EXPECT_EQ(app.screen, Screen::Cobrar);
    window.press(Key::f7); // the dialog has the keys
    EXPECT_EQ(app.screen, Screen::Cobrar);

    window.type(everybodys_pin);
    window.press(Key::enter);
    EXPECT_EQ(app.screen, Screen::Inventario) << window.everything();
    EXPECT_EQ(get_acting_user(app), nerea);
    EXPECT_TRUE(window.shows("Autorizó: Nerea"));

    window.press(Key::f3);
    EXPECT_EQ(app.screen, Screen::Tickets);
    EXPECT_EQ(get_acting_user(app), ivet);
    EXPECT_FALSE(app.temp_auth);
}

TEST_F(ProgramTest, TheKeyboardBeginsOnTheScreen)
{
    begin_shift();
    window.press(Key::f7);
    window.press(Key::tab); // the amounts
    window.press(Key::tab);
    window.press(Key::enter);
    EXPECT_TRUE(app.cash.cut.started) << window.everything();
}

TEST_F(ProgramTest, AScreenClosesWhenThePermissionIsGone)
{
    begin_shift();
    app.user = ivet;
    ASSERT_TRUE(set_setting(app.db, "perm_reports", "1"));
    window.click("Reportes");
    EXPECT_EQ(app.screen, Screen::Reportes);
    ASSERT_TRUE(set_setting(app.db, "perm_reports", "0"));
    window.picture();
    EXPECT_EQ(app.screen, Screen::Cobrar);
}

TEST_F(ProgramTest, AsksForTheCutBeforeAnybodyLeaves)
{
    EXPECT_TRUE(may_close(app)); // no shift
    begin_shift();
    EXPECT_FALSE(may_close(app));
    window.picture();
    EXPECT_TRUE(window.shows_part("cerrar la aplicación sin hacer el corte"));
    window.press(Key::esc);
    EXPECT_FALSE(may_close(app)); // asks again
    window.picture();
    window.click("Cerrar la aplicación");
    EXPECT_TRUE(app.closing && may_close(app));

    app.closing = false;
    window.click("Cerrar sesión");
    EXPECT_TRUE(window.shows_part("cerrar sesión sin hacer el corte"));
    window.click("Ir a Caja y corte");
    EXPECT_EQ(app.screen, Screen::Caja);
    window.click("Cerrar sesión");
    window.click("Cerrar sesión", 1);
    EXPECT_FALSE(app.user);
    EXPECT_TRUE(may_close(app)); // nobody is at work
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
        ASSERT_TRUE(create_user(app->db, {}, "Nerea", "482193", "admin"));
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
