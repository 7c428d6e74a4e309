/*
 * Checks that a required PIN change holds the user until it is done or they log out, and that
 * saving touches nothing but the PIN. The dialog is filled in and answered as at the till, and the
 * result is read back from the database.
 */
#include "app/salida.h"
#include "db/usuarios/usuarios.h"
#include "pruebas/mostrador/mostrador.h"
#include "servicios/cambio_nip.h"

namespace tendora {
namespace {

using ChangePinTest = TillTest;

TEST_F(ChangePinTest, ARequiredPinCannotBePutOff)
{
    app.must_change_pin = true;
    till.picture();
    till.press(Key::esc);
    EXPECT_TRUE(app.modal.get<ChangePinDialog>());
    begin_shift();
    // Neither closing the program, nor F8, nor the ways back offered on the screen may get around
    // the dialog.
    for (const std::string_view way_back : {"Regresar (Esc)", "Ir a Caja y corte"}) {
        EXPECT_FALSE(may_close(app));
        till.picture();
        till.press(Key::f8);
        till.click(way_back);
        EXPECT_TRUE(till.shows_part("Elige uno nuevo para continuar.")) << way_back;
    }

    const auto answer = [&](std::string_view current, std::string_view pin, std::string_view again) {
        till.fill("NIP actual:", current);
        till.fill("NIP nuevo:", pin);
        till.fill("Repite el NIP:", again);
        till.press(Key::enter);
    };
    answer("1", "654321", "654321");
    EXPECT_TRUE(till.shows("El NIP actual no es correcto."));
    // The right current PIN gets past the first check, so that now the comparison of the two new
    // ones fails.
    answer(everybodys_pin, "654321", "654322");
    EXPECT_TRUE(till.shows("Los NIP no coinciden."));
    // Five digits that agree: only the length is wrong for an administrator, who needs at least 6.
    answer(everybodys_pin, "65432", "65432");
    EXPECT_TRUE(till.shows("El NIP debe tener de 6 a 12 números."));
    EXPECT_TRUE(app.modal.get<ChangePinDialog>());
    answer(everybodys_pin, "654321", "654321");
    EXPECT_FALSE(app.modal.is_open());
    EXPECT_TRUE(verify_pin(app.db, rosa.id, "654321").value());

    app.must_change_pin = true;
    till.picture();
    till.click("Cerrar sesión", 1);
    EXPECT_FALSE(app.user);
    EXPECT_FALSE(app.modal.is_open());
}

TEST_F(ChangePinTest, ChangesNothingButThePin)
{
    app.modal = ChangePinDialog{};
    till.picture();
    till.fill("NIP actual:", everybodys_pin);
    till.fill("NIP nuevo:", "654321");
    till.fill("Repite el NIP:", "654321");
    ASSERT_TRUE(app.db.run("UPDATE users SET role='admin' WHERE id=?1", ana.id));
    // Rosa's name and role change while the dialog is open. Saving must not write the older values
    // back over them, so the new PIN is expected beside the new name and role.
    ASSERT_TRUE(update_user(app.db, rosa, rosa.id, {.name = "Rosa María", .role = "empleada"}));
    till.press(Key::enter);
    EXPECT_EQ(verify_pin(app.db, rosa.id, "654321").value(),
              (User{.id = rosa.id, .name = "Rosa María", .role = "empleada"}));
}

} // namespace
} // namespace tendora
