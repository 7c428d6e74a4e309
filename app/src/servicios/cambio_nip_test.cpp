#include "db/usuarios/usuarios.h"
#include "pruebas/mostrador/dialogo.h"
#include "servicios/cambio_nip.h"

namespace tendora {
namespace {

class ChangePinTest : public TillTest {
protected:
    TestDriver till{[this](Ui& ui) { show_dialog<ChangePinDialog>(app, ui, draw_change_pin); }};
};

TEST_F(ChangePinTest, ARequiredPinCannotBePutOff)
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
