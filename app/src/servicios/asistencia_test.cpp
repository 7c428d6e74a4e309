/*
 * Tests the attendance window through the till's own clicks, with the clock fixed so that dates
 * and day's pay are known. Some tests reach the window through a cash cut, others open it directly
 * with open_sheet. Several store marks or delete a user while it is open, as a phone would, and
 * then check the status line, the audit log and the payroll table.
 */
#include "db/pagos/asistencia.h"
#include "db/pagos/sueldos.h"
#include "db/usuarios/usuarios.h"
#include "pruebas/mostrador/mostrador.h"
#include "servicios/asistencia.h"

namespace tendora {
namespace {

class AttendanceTest : public TillTest {
protected:
    AttendanceTest() { set_clock_for_tests(DateTime{{2026, 3, 11}, 21, 0, 0}); }
    // Gives the real clock back, so that the fixed date does not leak into other tests.
    ~AttendanceTest() override { set_clock_for_tests(std::nullopt); }

    void pay_ana_by_the_day()
    {
        // 2,450.00 a week paid daily makes 350.00 a day, the amount that the tests below expect
        // for Ana.
        ASSERT_TRUE(save_pay_profile(app.db, rosa, {.user_id = ana.id, .weekly = 2'450'00, .frequency = "diaria"}));
    }

    bool opens_after_a_cut_by(const User& user)
    {
        app.settings.open_drawer = false;
        app.user = user;
        // A test may have begun the shift itself, on an earlier day. The cut closes it, so a
        // second call begins a new one.
        if (!app.shift)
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
    // The first cut fails for want of a wage, the second because Ana is no administrator; only the
    // third meets both conditions.
    EXPECT_FALSE(opens_after_a_cut_by(rosa));
    pay_ana_by_the_day();
    EXPECT_FALSE(opens_after_a_cut_by(ana));
    EXPECT_TRUE(opens_after_a_cut_by(rosa));
    till.click("Ahora no");
    EXPECT_EQ(audited("asistencia"), Texts{});
}

TEST_F(AttendanceTest, ALateCutAsksForTheDayOfItsShift)
{
    pay_ana_by_the_day();
    const auto cut_next_morning = [&] {
        app.settings.open_drawer = false;
        // The shift must begin before the clock moves, so that its opening day is the day before
        // the cut.
        begin_shift(500'00);
        set_clock_for_tests(DateTime{add_days(local_today(), 1), 9, 0, 0});
        return opens_after_a_cut_by(rosa);
    };
    ASSERT_TRUE(cut_next_morning());
    EXPECT_TRUE(till.shows("11/03/2026")) << till.everything();
    till.click("Guardar");
    EXPECT_EQ(audited("asistencia"), Texts{"11/03/2026: 1 personas, 1 pagadas"});

    // Noted in the evening, before the cut was forgotten.
    const AttendanceMark worked{ana.id, true, std::nullopt};
    // The clock now stands on the 12th, which is noted before its shift is cut on the 13th. The
    // sheet must then be that of the 13th.
    ASSERT_TRUE(mark_attendance(app.db, rosa, today_text(), {&worked, 1}, "bolsa"));
    ASSERT_TRUE(cut_next_morning());
    EXPECT_TRUE(till.shows("13/03/2026")) << till.everything();
}

TEST_F(AttendanceTest, KeepsWhatAPhoneNotedMeanwhile)
{
    // With a wage for Rosa too, the sheet holds two people. The phone marks Ana absent, so saving
    // must count one who worked, not the two shown at first.
    ASSERT_TRUE(save_pay_profile(app.db, rosa, {.user_id = rosa.id, .weekly = 7'000'00}));
    open_sheet();
    const AttendanceMark absent{ana.id, false, std::nullopt};
    ASSERT_TRUE(mark_attendance(app.db, rosa, today_text(), {&absent, 1}, "bolsa"));
    till.picture();
    till.click("Guardar");
    EXPECT_EQ(status(), "Asistencia guardada: 1 trabajaron.");
}

TEST_F(AttendanceTest, WhoeverARefusedSaveDidNotPayIsStillToBePaid)
{
    pay_ana_by_the_day();
    const Id eva = create_user(app.db, rosa, "Eva", "1234", "empleada").value();
    const Id luz = create_user(app.db, rosa, "Luz", "1234", "empleada").value();
    ASSERT_TRUE(save_pay_profile(app.db, rosa, {.user_id = eva, .weekly = 1'400'00, .frequency = "diaria"}));
    open_sheet();
    till.click("Su bolsa (efectivo propio)");
    // No shift is open in this test, so the save below is refused when it has to take money from
    // the till.
    till.click("Efectivo de la caja");
    ASSERT_TRUE(delete_user(app.db, rosa, luz)); // from a phone
    till.picture();
    EXPECT_FALSE(till.shows("Luz"));
    till.click("Guardar");
    EXPECT_EQ(status(), "Para sacar el dinero de la caja tiene que haber un turno abierto.");
    // The refused save has still noted Ana and Eva as having worked, though neither was paid.
    EXPECT_EQ(app.db.value<int>("SELECT COUNT(*) FROM attendance WHERE worked"), 2) << "should she give up now";
    till.click("Efectivo de la caja");
    till.click("Su bolsa (efectivo propio)");
    // Nobody ticks a pay box again: both ticks must have outlived the refusal.
    till.click("Guardar");
    EXPECT_EQ(status(), "Asistencia guardada: 2 trabajaron; 2 pagos registrados.");
    // Amounts are in cents: 350.00 for Ana, and for Eva 1,400.00 / 7 = 200.00.
    EXPECT_EQ(app.db.values<Cents>("SELECT total FROM payroll ORDER BY id").value(),
              (std::vector<Cents>{350'00, 200'00}));
}

TEST_F(AttendanceTest, PaysTheDayOrKeepsItOwed)
{
    pay_ana_by_the_day();
    open_sheet();
    EXPECT_EQ(till.field("Ana")->text, "350");
    till.fill("Ana", ".");
    till.click("Guardar");
    EXPECT_EQ(status(), "El pago de Ana no es válido.");
    // Unticks the box. With nobody left to pay, the choice of the money's source goes away, and
    // the unreadable amount no longer blocks the save.
    till.click("Se le pagó");
    EXPECT_FALSE(till.shows("Los pagos salen de:"));
    till.click("Guardar");
    EXPECT_EQ(status(), "Asistencia guardada: 1 trabajaron.");

    open_sheet();
    // The day is noted by now, so the box starts unticked and the pay shows as owed.
    EXPECT_TRUE(till.shows("Queda a deber $350.00")) << till.everything();
    till.click("Se le pagó");
    till.click("Guardar");
    EXPECT_EQ(status(), "Asistencia guardada: 1 trabajaron; 1 pagos registrados.");

    open_sheet();
    EXPECT_TRUE(till.shows("Pagado"));
    till.click("11/03/2026");
    // Moves to the 9th, a day not yet noted, whose pay box starts ticked. "No" must outweigh that
    // tick, hence 0 paid.
    till.click("9");
    till.click("No");
    till.click("Guardar");
    EXPECT_EQ(audited("asistencia").back(), "09/03/2026: 1 personas, 0 pagadas");
}

} // namespace
} // namespace tendora
