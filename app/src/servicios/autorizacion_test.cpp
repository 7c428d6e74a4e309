#include "pruebas/mostrador/dialogo.h"
#include "servicios/autorizacion.h"

namespace tendora {
namespace {

class AuthorizationTest : public TillTest {
protected:
    TestDriver till{[this](Ui& ui) { show_dialog<AuthorizationDialog>(app, ui, draw_admin_authorization); }};
};

TEST_F(AuthorizationTest, AnAdministratorOpensOneScreen)
{
    app.user = ivet;
    app.modal = AuthorizationDialog{.target = Screen::Reportes};
    till.picture();
    EXPECT_TRUE(till.shows("\"Reportes\" necesita autorización. La sesión de Ivet sigue abierta."));
    till.type("1111");
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("El NIP de autorización no es correcto."));
    EXPECT_EQ(app.temp_auth.has_value(), false);

    till.type(everybodys_pin); // the field is empty again and has the keyboard
    till.press(Key::enter);
    ASSERT_TRUE(app.temp_auth);
    EXPECT_EQ(app.temp_auth->admin.name, "Nerea");
    EXPECT_EQ(app.screen, Screen::Reportes);
    EXPECT_EQ(app.user, ivet);
    EXPECT_EQ(audited("entrada"), std::vector<std::string>{"Nerea"});
}

TEST_F(AuthorizationTest, SaysWhenNobodyCouldApprove)
{
    ASSERT_TRUE(app.db.run("UPDATE users SET active=0 WHERE role='admin'"));
    app.modal = AuthorizationDialog{};
    till.picture();
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("No hay administradores registrados."));
}

} // namespace
} // namespace tendora
