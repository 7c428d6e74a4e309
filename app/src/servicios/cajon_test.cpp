/*
 * Checks when the drawer gets its pulse and what the audit log then holds, by answering the reason
 * window and by calling the functions directly. Settings without a printer or without a drawer
 * must keep the question from coming up.
 */
#include "estado/impresion.h"
#include "pruebas/mostrador/mostrador.h"
#include "servicios/cajon.h"
#include "servicios/efectivo.h"

namespace tendora {
namespace {

using DrawerTest = TillTest;

TEST_F(DrawerTest, TheDrawerOpensForAReason)
{
    begin_shift();
    app.drawer_reason = "";
    till.picture();
    // Blanks are no reason: neither the button nor Enter may get past them, and the window stays.
    till.type("   ");
    EXPECT_FALSE(till.enabled("Abrir (Enter)"));
    till.press(Key::enter);
    EXPECT_TRUE(app.drawer_reason);
    till.click("Dar cambio");
    till.press(Key::enter);
    EXPECT_EQ(app.drawer_reason, std::nullopt);

    app.drawer_reason = " meter dinero "; // only the button's own words mean the deposit
    till.picture();
    till.press(Key::enter);
    // The typed reason is logged without its outer blanks, and each of the two openings sent one
    // pulse.
    EXPECT_EQ(audited("abrir_cajon"), (Texts{"Dar cambio", "meter dinero"}));
    EXPECT_EQ(printer.pulses, 2);

    app.drawer_reason = "";
    till.picture();
    till.click("Meter dinero");
    till.press(Key::enter);
    // Still two entries: the deposit dialog comes first, and the drawer has not been opened yet.
    EXPECT_EQ(audited("abrir_cajon").size(), 2);
    ASSERT_TRUE(app.modal.get<CashMovementDialog>());
    EXPECT_TRUE(app.modal.get<CashMovementDialog>()->is_deposit);
}

TEST_F(DrawerTest, IsNotAskedForWithoutAPrinter)
{
    app.settings.printer = " ";
    ask_to_open_drawer(app, "Para contar el dinero inicial.");
    EXPECT_EQ(app.drawer_confirm, std::nullopt);
}

TEST_F(DrawerTest, OpensByItsKeyWhateverKeepsThePulseAway)
{
    const AppError causes[] = {
        {.text = "La impresora no respondió en 10 segundos."},
        {.text =
             "El servicio de impresión de esta computadora no responde. Reinicia la computadora; si sigue, avisa.",
         .code = computers_failure},
        {.text = "No hay impresora de tickets elegida en Configuración."},
    };
    for (const AppError& cause : causes) {
        // The setting has to agree with the message, so the cause that speaks of no chosen printer
        // gets an empty one.
        app.settings.printer = cause.text.starts_with("No hay") ? "" : "Tickets";
        app.print_failure = PrintFailure{.error = cause, .is_pulse = true};
        till.picture();
        EXPECT_TRUE(till.shows_part("se puede abrir con la llave.")) << till.everything();
    }
}

TEST_F(DrawerTest, AShopWithoutADrawerIsNotAsked)
{
    app.settings.open_drawer = false;
    ask_to_open_drawer(app, "Para contar el dinero inicial.");
    // Called directly, without the question, to show that open_cash_drawer checks the setting for
    // itself.
    open_cash_drawer(app, "Dar cambio");
    EXPECT_EQ(app.drawer_confirm, std::nullopt);
    EXPECT_EQ(printer.pulses, 0);
    EXPECT_TRUE(audited("abrir_cajon").empty());
}

} // namespace
} // namespace tendora
