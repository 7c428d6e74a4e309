#include "db/pagos/sueldos.h"
#include "pruebas/mostrador/mostrador.h"
#include "servicios/asistencia.h"

namespace tendora {
namespace {

class AttendanceTest : public TillTest {
protected:
    AttendanceTest() { set_clock_for_tests(DateTime{{2026, 3, 11}, 21, 0, 0}); }
    ~AttendanceTest() override { set_clock_for_tests(std::nullopt); }

    void pay_ana_by_the_day()
    {
        ASSERT_TRUE(save_pay_profile(app.db, rosa, {.user_id = ana.id, .weekly = 2'450'00, .frequency = "diaria"}));
    }

    bool opens_after_a_cut_by(const User& user)
    {
        app.settings.open_drawer = false;
        app.user = user;
        begin_shift(500'00);
        show(Screen::Caja);
        till.click("Hacer corte");
        till.fill("Efectivo contado", "500");
        till.click("Hacer corte y cerrar turno");
        till.type(everybodys_pin);
        till.press(Key::enter);
        EXPECT_FALSE(app.shift) << till.everything();
        return till.shows("Quién trabajó");
    }

    void open_sheet()
    {
        open_attendance_dialog(app, local_today());
        till.picture();
    }
};

TEST_F(AttendanceTest, FollowsAnAdministratorsCutWhenSomebodyHasAWage)
{
    EXPECT_FALSE(opens_after_a_cut_by(rosa));
    pay_ana_by_the_day();
    EXPECT_FALSE(opens_after_a_cut_by(ana));
    EXPECT_TRUE(opens_after_a_cut_by(rosa));
    till.click("Ahora no");
    EXPECT_EQ(audited("asistencia"), Texts{});
}

TEST_F(AttendanceTest, KeepsWhatAPhoneNotedMeanwhile)
{
    ASSERT_TRUE(save_pay_profile(app.db, rosa, {.user_id = rosa.id, .weekly = 7'000'00}));
    open_sheet();
    const AttendanceMark absent{ana.id, false, std::nullopt};
    ASSERT_TRUE(mark_attendance(app.db, rosa, today_text(), {&absent, 1}, "bolsa"));
    till.picture();
    till.click("Guardar");
    EXPECT_EQ(status(), "Asistencia guardada: 1 trabajaron.");
}

TEST_F(AttendanceTest, PaysTheDayOrKeepsItOwed)
{
    pay_ana_by_the_day();
    open_sheet();
    EXPECT_EQ(till.field("Ana")->text, "350");
    till.fill("Ana", ".");
    till.click("Guardar");
    EXPECT_EQ(status(), "El pago de Ana no es válido.");
    till.click("Se le pagó");
    EXPECT_FALSE(till.shows("Los pagos salen de:"));
    till.click("Guardar");
    EXPECT_EQ(status(), "Asistencia guardada: 1 trabajaron.");

    open_sheet();
    EXPECT_TRUE(till.shows("Queda a deber $350.00")) << till.everything();
    till.click("Se le pagó");
    till.click("Guardar");
    EXPECT_EQ(status(), "Asistencia guardada: 1 trabajaron; 1 pagos registrados.");

    open_sheet();
    EXPECT_TRUE(till.shows("Pagado"));
    till.click("11/03/2026");
    till.click("9");
    till.click("No");
    till.click("Guardar");
    EXPECT_EQ(audited("asistencia").back(), "09/03/2026: 1 personas, 0 pagadas");
}

} // namespace
} // namespace tendora
