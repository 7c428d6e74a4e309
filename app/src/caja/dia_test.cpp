// A day at the till, from the opening cash to the next morning.
#include "caja/pantalla_test.h"
#include "db/base/ajustes.h"

namespace tendora {
namespace {

// Adds to the screen fixture a helper that takes one movement from the button to the closed
// result, so that the test can repeat it under different policies.
class TillDayTest : public CashScreenTest {
protected:
    /// Money in or out through the button of that name, and whether an administrator had to approve it.
    bool move_money(std::string_view button, std::string_view amount)
    {
        till.click(button);
        till.type(amount);
        till.fill("Motivo", "Cambio");
        // Noted while the dialog is still open, since the presence of the field is the only sign
        // that approval is needed.
        const bool needs_approval = till.field("NIP") != nullptr;
        if (needs_approval)
            till.fill("NIP", everybodys_pin);
        till.press(Key::enter);
        till.press(Key::esc);   // the drawer
        till.press(Key::enter); // the result
        return needs_approval;
    }
};

TEST_F(TillDayTest, FromTheOpeningCashToTheNextMorning)
{
    log_in(ana);
    EXPECT_TRUE(till.shows("Para contar el dinero inicial."));
    till.press(Key::enter);
    till.type("500");
    till.press(Key::enter);
    ASSERT_TRUE(app.shift) << till.everything();
    till.press(Key::f7);

    EXPECT_TRUE(move_money("Meter dinero", "300"));
    struct Withdrawal {
        std::string_view policy;
        std::string_view amount;
        bool needs_approval;
    };
    for (const auto& [policy, amount, needs_approval] :
         {Withdrawal{"libre", "50", false}, {"tope", "20", false}, {"autorizacion", "10", true}}) {
        // The policy is changed in the database between withdrawals, with the shift left open, so
        // each step also shows that the new setting is taken up at once.
        ASSERT_TRUE(set_setting(app.db, "withdraw_policy", policy));
        EXPECT_EQ(move_money("Nuevo retiro (F8)", amount), needs_approval) << policy;
    }
    // 500 + 300 − 50 − 20 − 10 = 720, the amount that must not be on screen before the count.
    EXPECT_FALSE(till.shows_part("$720.00")) << "the count is blind";

    till.click("Hacer corte");
    EXPECT_TRUE(till.shows("Para contar el dinero del corte."));
    till.press(Key::esc);
    count("720", "350");
    EXPECT_EQ(status(), "Turno cerrado; el corte se imprimió. Contado $720.00. Se quedan $350.00 de fondo.");
    EXPECT_TRUE(printer.printed("CORTE DE CAJA"));
    // One deposit, three withdrawals and the cut make five papers.
    EXPECT_EQ(printer.papers.size(), 5) << "one for each movement, and the cut";
    EXPECT_EQ(printer.pulses, 1) << "only where somebody said yes";
    EXPECT_TRUE(till.shows("Para sacar el dinero del corte."));
    till.press(Key::esc);
    EXPECT_TRUE(till.shows("Cuadra exacto"));
    // Of the 720 counted, 350 stay, so 720 − 350 = 370 are handed over.
    EXPECT_TRUE(till.shows("Fondo que se queda en caja: $350.00 · Efectivo que se entrega: $370.00"));
    EXPECT_TRUE(till.shows("No hay turno abierto."));

    till.click("Cerrar sesión (cambio de turno)");
    EXPECT_FALSE(app.user);
    log_in(rosa);
    till.press(Key::esc);
    // The fondo of the last cut is offered as the next opening cash. Enter accepts it unchanged,
    // and it is stored in cents.
    EXPECT_EQ(till.field("Dinero inicial")->text, "350");
    till.press(Key::enter);
    ASSERT_TRUE(app.shift);
    EXPECT_EQ(app.shift->opening_cash, 350'00);
    till.press(Key::f7);
    EXPECT_TRUE(till.shows("Hacer corte"));
}

} // namespace
} // namespace tendora
