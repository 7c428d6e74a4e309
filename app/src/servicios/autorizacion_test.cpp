#include "db/usuarios.h"
#include "servicios/autorizacion.h"
#include "servicios/prueba_dialogo.h"

namespace tendora {
namespace {

class AuthorizationTest : public TillTest {
protected:
    TestDriver till{[this](Ui& ui) {
        show_dialog<AuthorizationDialog>(app, ui, draw_admin_authorization);
        show_dialog<ChangePinDialog>(app, ui, draw_change_pin);
    }};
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

TEST_F(AuthorizationTest, ARequiredPinCannotBePutOff)
{
    app.modal = ChangePinDialog{.required = true};
    till.picture();
    till.press(Key::esc);
    EXPECT_TRUE(std::holds_alternative<ChangePinDialog>(app.modal));

    const auto answer = [&](std::string_view current, std::string_view pin, std::string_view again) {
        till.fill("NIP actual:", current);
        till.fill("NIP nuevo:", pin);
        till.fill("Repite el NIP:", again);
        till.press(Key::enter);
    };
    answer("1", "654321", "654321");
    EXPECT_TRUE(till.shows("El NIP actual no es correcto."));
    answer(everybodys_pin, "654321", "654322");
    EXPECT_TRUE(till.shows("Los NIP no coinciden."));
    answer(everybodys_pin, "65432", "65432");
    EXPECT_TRUE(till.shows("El NIP debe tener de 6 a 12 números."));
    EXPECT_TRUE(std::holds_alternative<ChangePinDialog>(app.modal));
    answer(everybodys_pin, "654321", "654321");
    EXPECT_TRUE(std::holds_alternative<NoDialog>(app.modal));
    EXPECT_TRUE(verify_pin(app.db, nerea.id, "654321").value());

    app.modal = ChangePinDialog{.required = true};
    till.picture();
    till.click("Cerrar sesión");
    EXPECT_FALSE(app.user);
    EXPECT_TRUE(std::holds_alternative<NoDialog>(app.modal));
}

} // namespace
} // namespace tendora
