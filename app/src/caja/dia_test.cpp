// A day at the till, from the opening cash to the next morning.
#include "caja/pantalla_test.h"
#include "db/base/ajustes.h"
#include "servicios/sesion.h"

#include <algorithm>

namespace tendora {
namespace {

class TillDayTest : public CashScreenTest {
protected:
    void log_in(const User& user)
    {
        reset_session(app);
        app.user = user;
        app.screen = Screen::Caja;
        ensure_shift_started(app);
        till.picture();
    }

    /// Money in or out through the button of that name, and whether an administrator had to approve it.
    bool move_money(std::string_view button, std::string_view amount)
    {
        EXPECT_TRUE(till.click(button)) << till.everything();
        till.type(amount);
        till.fill("Motivo", "Cambio");
        const bool needs_approval = till.fill("NIP", everybodys_pin);
        till.press(Key::enter);
        till.press(Key::esc);   // the drawer
        till.press(Key::enter); // the result
        return needs_approval;
    }

    bool printed(std::string_view text)
    {
        const auto has_text = [&](const PrintJob& job) { return !std::ranges::search(job.bytes, text).empty(); };
        return std::ranges::any_of(app.print_jobs, has_text);
    }
};

TEST_F(TillDayTest, FromTheOpeningCashToTheNextMorning)
{
    app.settings.printer = "Tickets";
    log_in(ivet);
    EXPECT_TRUE(till.shows("Para contar el dinero inicial."));
    till.press(Key::enter);
    till.type("500");
    till.press(Key::enter);
    ASSERT_TRUE(app.shift) << till.everything();

    EXPECT_TRUE(move_money("Meter dinero", "300"));
    struct Withdrawal {
        std::string_view policy;
        std::string_view amount;
        bool needs_approval;
    };
    for (const auto& [policy, amount, needs_approval] :
         {Withdrawal{"libre", "50", false}, {"tope", "20", false}, {"autorizacion", "10", true}}) {
        ASSERT_TRUE(set_setting(app.db, "withdraw_policy", policy));
        EXPECT_EQ(move_money("Nuevo retiro (F8)", amount), needs_approval) << policy;
    }
    EXPECT_FALSE(till.shows_part("$720.00")) << "the count is blind";

    till.click("Hacer corte");
    EXPECT_TRUE(till.shows("Para contar el dinero del corte."));
    till.press(Key::esc);
    app.print_jobs.clear();
    count("720", "350");
    EXPECT_EQ(status(), "Turno cerrado; el corte se imprimió. Contado $720.00. Se quedan $350.00 de fondo.");
    EXPECT_TRUE(printed("CORTE DE CAJA"));
    EXPECT_TRUE(till.shows("Para sacar el dinero del corte."));
    till.press(Key::esc);
    EXPECT_TRUE(till.shows("Cuadra exacto"));
    EXPECT_TRUE(till.shows("Fondo que se queda en caja: $350.00 · Efectivo que se entrega: $370.00"));
    EXPECT_TRUE(till.shows("No hay turno abierto."));

    till.click("Cerrar sesión (cambio de turno)");
    EXPECT_FALSE(app.user);
    log_in(nerea);
    till.press(Key::esc);
    EXPECT_EQ(till.field("Dinero inicial")->text, "350");
    till.press(Key::enter);
    ASSERT_TRUE(app.shift);
    EXPECT_EQ(app.shift->opening_cash, 350'00);
    EXPECT_TRUE(till.shows("Hacer corte"));
}

} // namespace
} // namespace tendora
