/*
 * Puts the approval dialog before a logged-in Ana and checks that a wrong PIN grants nothing,
 * while the right one opens the requested screen under Rosa's temporary authorization.
 */
#include "pruebas/mostrador/mostrador.h"
#include "servicios/autorizacion.h"

namespace tendora {
namespace {

using AuthorizationTest = TillTest;

TEST_F(AuthorizationTest, AnAdministratorOpensOneScreen)
{
    app.user = ana;
    app.modal = AuthorizationDialog{.target = Screen::Reportes};
    till.picture();
    EXPECT_TRUE(till.shows("\"Reportes\" necesita autorización. La sesión de Ana sigue abierta."));
    till.type("1111");
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("El NIP de autorización no es correcto."));
    EXPECT_EQ(app.temp_auth.has_value(), false);

    till.type(everybodys_pin); // the field is empty again and has the keyboard
    till.press(Key::enter);
    ASSERT_TRUE(app.temp_auth);
    EXPECT_EQ(app.temp_auth->admin.name, "Rosa");
    EXPECT_EQ(app.screen, Screen::Reportes);
    EXPECT_EQ(app.user, ana);
    // The log entry names Rosa, who approved, although Ana stays the logged-in user.
    EXPECT_EQ(audited("entrada"), std::vector<std::string>{"Rosa"});
}

TEST_F(AuthorizationTest, SaysWhenNobodyCouldApprove)
{
    app.user = ana;
    // Administrators who are no longer active do not count as able to approve, though their rows
    // remain in the table.
    ASSERT_TRUE(app.db.run("UPDATE users SET active=0 WHERE role='admin'"));
    app.modal = AuthorizationDialog{};
    till.picture();
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("No hay administradores registrados."));
}

} // namespace
} // namespace tendora
