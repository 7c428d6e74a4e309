/*
 * Checks that a figure whose read fails vanishes from the screen, and that its error waits for a
 * free status line.
 */
#include "db/caja/caja.h"
#include "pruebas/mostrador/mostrador.h"
#include "servicios/sesion.h"

namespace tendora {
namespace {

using Reading = TillTest;

TEST_F(Reading, AFigureThatCannotBeReadIsNoZero)
{
    begin_shift();
    ASSERT_TRUE(withdraw_cash(app.db, rosa, app.shift->id, 100'00, "Agua", {}));
    show(Screen::Caja);
    ASSERT_TRUE(till.everything().contains("Total retirado"));

    // A blob that is no valid text makes reading the movements fail.
    ASSERT_TRUE(app.db.run("UPDATE movements SET note=x'ff'"));
    set_status(app, "Retiro registrado.");
    till.picture();
    EXPECT_EQ(status(), "Retiro registrado.") << "or it would be made once more";
    // With the success gone, the next failed read may report itself.
    app.status.reset();
    till.picture();
    EXPECT_FALSE(till.everything().contains("Total retirado"));
    EXPECT_TRUE(status().starts_with("No se pudo leer")) << status();
}

} // namespace
} // namespace tendora
