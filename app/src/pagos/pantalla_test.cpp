/*
 * Drives the payments screen through a simulated till: the tests click and type by visible
 * caption, then check the texts shown, the status, the database and the printed papers. The
 * fixture fixes the clock, on which due dates and default days depend. Where a test writes to the
 * database directly, it draws a new picture before looking at the screen. Amounts passed in code
 * are cents, while typed ones are pesos.
 */
#include "db/base/lecturas.h"
#include "db/pagos/horas_extra.h"
#include "db/pagos/nomina.h"
#include "db/pagos/sueldos.h"
#include "estado/config.h"
#include "estado/pagos.h"
#include "pruebas/mostrador/mostrador.h"

namespace tendora {
namespace {

class PaymentsTest : public TillTest {
protected:
    PaymentsTest()
    {
        // Set before the screen is shown, so that the first picture already uses this day.
        set_clock_for_tests(DateTime{{2026, 3, 11}, 18, 0, 0}); // a Wednesday
        show(Screen::Pagos);
    }
    // The test clock outlives the fixture, so it is handed back for the tests that follow.
    ~PaymentsTest() override { set_clock_for_tests(std::nullopt); }

    // $2,300.00 a week since January 1; the sums expected in the tests rest on it.
    void hire_ana()
    {
        ASSERT_TRUE(
            save_pay_profile(app.db, rosa, {.user_id = ana.id, .weekly = 2'300'00, .start_day = "2026-01-01"}));
        till.picture();
    }

    // Books a token wage of $1.00 for a one-day period. What counts is that wages are settled up
    // to that day; paid from the own purse, it needs no open shift.
    void pay_ana(std::string period_end)
    {
        ASSERT_TRUE(
            pay_employee(app.db, rosa, {ana.id, "sueldo", period_end, period_end, 100, 0, 0, 0, 0, "bolsa"}));
        till.picture();
    }

    // The selector is opened by clicking the source it shows now. The index picks the drawer
    // option when that caption is on screen more than once.
    void take_from_the_drawer(int nth = 0)
    {
        till.click("Su bolsa (efectivo propio)");
        till.click("Efectivo de la caja", nth);
    }

    // Needs an open shift.
    Cents in_drawer() { return expected_cash(get_shift_summary(app.db, app.shift->id).value()); }
};

// On failure it prints everything on the screen, which tells a changed wording from a missing
// text.
#define EXPECT_SHOWN(text) EXPECT_TRUE(till.shows(text)) << till.everything()

TEST_F(PaymentsTest, WithoutWagesItLeadsToTheSettings)
{
    EXPECT_FALSE(till.shows("Pendientes"));
    till.click("Empleadas");
    till.click("Ir a Sueldos");
    EXPECT_EQ(app.screen, Screen::Configuracion);
    EXPECT_EQ(app.config.settings_tab, SettingsTab::Sueldos);
}

TEST_F(PaymentsTest, ALateWageIsPaidFromTheDrawerWithItsOwnReceipt)
{
    // Paid up to Friday, February 27, so on Wednesday, March 11 the week ending March 6 is late
    // and the one ending March 13 is the next due.
    hire_ana();
    pay_ana("2026-02-27");
    ASSERT_TRUE(app.db.run("UPDATE payroll SET paid_at='2026-03-11 23:00:00'")); // looks newer than the next
    // 125 minutes at $100.00 an hour are $208.33, which with the wage makes the $2,508.33 expected
    // below. March 2 lies in the late week.
    ASSERT_TRUE(add_overtime(app.db, rosa, ana.id, "2026-03-02", 125, 0, ""));
    till.picture();
    EXPECT_SHOWN("⚠ Falta pagarle a Ana desde el viernes 6 de marzo");
    EXPECT_SHOWN("Viernes 13 de marzo: toca pagarle a Ana");
    EXPECT_SHOWN("Sueldos atrasados: $2,508.33");

    till.click("Pagar");
    EXPECT_SHOWN("Horas extra del periodo: 2:05 h.");
    till.fill("Descuentos", "8.33");
    take_from_the_drawer();
    till.click("Registrar y dar recibo");
    // The refusal leaves the dialog open with the deduction still in it, as the total shows:
    // 2,508.33 less 8.33.
    EXPECT_EQ(status(), "Para sacar el dinero de la caja tiene que haber un turno abierto.");
    EXPECT_SHOWN("Total a pagar: $2,500.00");

    begin_shift(6'000'00);
    // A double click must pay once: the drawer loses 2,500 of its 6,000 and a single receipt is
    // printed.
    till.double_click(till.find("Registrar y dar recibo")->rect.center());
    EXPECT_EQ(status(), "Pago de $2,500.00 a Ana registrado.");
    EXPECT_EQ(in_drawer(), 3'500'00);
    EXPECT_FALSE(till.shows_part("Falta pagarle"));
    EXPECT_EQ(printer.papers.size(), 1u);
    EXPECT_TRUE(printer.printed("Folio de pago: 2"));
    EXPECT_EQ(printer.pulses, 0);

    till.click("Empleadas");
    // The second row, because the earlier payment was stamped 23:00 and so stands first.
    till.click("Recibo", 1);
    ASSERT_EQ(printer.papers.size(), 2u);
    EXPECT_EQ(printer.papers[1], printer.papers[0]);
}

TEST_F(PaymentsTest, AWeekOfDaysToNoteDoesNotHideWhomToPay)
{
    till.context().set_screen({1366, 695});
    // Seven closed shifts, from March 4 to 10, give seven days that ask for overtime.
    for (int day = 4; day <= 10; ++day)
        ASSERT_TRUE(app.db.run("INSERT INTO shifts(user_id,opened_at,opening_cash,closed_at) VALUES(1,?1,0,?1)",
                               to_stored_day({2026, 3, day}) + " 20:00:00"));
    hire_ana();
    pay_ana("2026-02-27");
    const Drawn* last = till.find("Pagar", 1);
    // The lower edge that is seen equals the real one, so the second pay button is not cut off.
    EXPECT_EQ(last->seen.max.y, last->rect.max.y);
    // Counted from 0, this is the seventh and last day, March 10.
    till.click("Anotar", 6);
    EXPECT_SHOWN("10/03/2026");
}

TEST_F(PaymentsTest, ADialogLeftOpenLearnsThatItsPeriodWasPaid)
{
    hire_ana();
    till.click("Pagar");
    till.fill("Bono u otro", "50");
    show(Screen::Tickets);
    // Pays behind the back of the open dialog, while another screen is shown.
    pay_ana("2026-03-13");
    show(Screen::Pagos);
    // 2,300 plus the typed 50: the dialog kept its input while the screen was away.
    EXPECT_SHOWN("Total a pagar: $2,350.00");
    EXPECT_SHOWN("⚠ Ya hay un pago de sueldo registrado para este periodo.");
    EXPECT_TRUE(till.enabled("Registrar y dar recibo"));
}

TEST_F(PaymentsTest, BonusAndPremiumSettleNoWage)
{
    set_clock_for_tests(DateTime{{2026, 12, 20}, 9, 0, 0});
    hire_ana();
    EXPECT_TRUE(till.shows_part("El aguinaldo se paga a más tardar"));
    till.click("Empleadas");
    till.click("Aguinaldo");
    EXPECT_SHOWN("15 días de sueldo, proporcional porque entró este año.");
    EXPECT_FALSE(till.shows("Horas extra:"));
    till.click("Registrar y dar recibo");
    till.click("Vacaciones");
    till.click("Registrar y dar recibo");
    // A day's pay is 2,300 / 7 = 328.57, and 15 of them make the bonus of 4,928.55.
    EXPECT_EQ(audited("pago_empleada"),
              (Texts{"Ana · aguinaldo 01/01/2026–31/12/2026 · $4,928.55 · Su bolsa (efectivo propio)",
                     "Ana · vacaciones 20/12/2026–20/12/2026 · $985.71 · Su bolsa (efectivo propio)"}));
    // The wage is still due, so neither of the two payments counted as one.
    EXPECT_SHOWN("Viernes 25 de diciembre: toca pagarle a Ana");
    till.click("Aguinaldo");
    EXPECT_SHOWN("⚠ Ya hay un pago de aguinaldo registrado para este periodo.");
}

TEST_F(PaymentsTest, ADeductionWithADecimalCommaIsNotTakenForNothing)
{
    hire_ana();
    till.click("Pagar");
    till.fill("Descuentos", "12,50");
    till.click("Registrar y dar recibo");
    EXPECT_SHOWN("\"12,50\" no es una cantidad válida: los centavos van con punto.");
    // The error alone would not prove that nothing was booked.
    EXPECT_EQ(app.db.value<int>("SELECT COUNT(*) FROM payroll"), 0);
}

TEST_F(PaymentsTest, OvertimeFollowsTheLawUntilAnotherPayIsTyped)
{
    hire_ana();
    till.click("Empleadas");
    till.click("Anotar horas extra");
    EXPECT_EQ(till.field("Pago")->text, "100");
    till.fill("Pago", "500");
    // Changing the hours must leave a typed amount alone; the button with the legal amount, 2
    // hours at 100, brings the quote back.
    till.click("1 h");
    till.click("2 h");
    EXPECT_EQ(till.field("Pago")->text, "500");
    till.click("Usar el de ley ($200.00)");
    till.click("Guardar horas extra");
    EXPECT_EQ(status(), "Horas extra de Ana guardadas: 2 h por $200.00.");

    // 420 minutes are 7 hours, which with the 2 saved above reach the 9 allowed.
    ASSERT_TRUE(add_overtime(app.db, rosa, ana.id, "2026-03-09", 420, 0, ""));
    till.picture();
    EXPECT_SHOWN("Horas extra esta semana: 9 h de 9 permitidas — ya casi llega al tope");
    till.click("Anotar horas extra");
    // One hour beyond the limit is paid at triple rate: 150 in place of the 100 quoted for the
    // first hour.
    EXPECT_EQ(till.field("Pago")->text, "150");
    till.click_field("Pago");
    till.type("175"); // in place of the quote, not behind it
    till.click("Guardar horas extra");
    EXPECT_EQ(status(), "Horas extra guardadas. Ana suma 10 h esa semana y supera el límite de 9 h.");
    // Overtime at the legal rate is stored as 0; just the amount typed by hand is stored as such.
    EXPECT_EQ(app.db.values<Cents>("SELECT pay FROM overtime ORDER BY id").value(),
              (std::vector<Cents>{0, 0, 175'00}));

    till.click("Borrar");
    till.click("Sí, borrar");
    EXPECT_EQ(audited("horas_extra_borradas"), Texts{"Registro 3"});
}

TEST_F(PaymentsTest, ATypedOvertimePayOfZeroIsTheLaws)
{
    hire_ana();
    till.click("Empleadas");
    till.click("Anotar horas extra");
    till.fill("Pago", "0");
    till.click("Guardar horas extra");
    EXPECT_EQ(status(), "Horas extra de Ana guardadas: 1 h por $100.00.");

    // Settles the week that contains today, so the hours noted next come too late for it.
    ASSERT_TRUE(
        pay_employee(app.db, rosa, {ana.id, "sueldo", "2026-03-07", "2026-03-13", 100, 0, 0, 0, 0, "bolsa"}));
    till.picture();
    till.click("Anotar horas extra");
    till.click("Guardar horas extra");
    EXPECT_EQ(status(), "Horas extra de Ana guardadas: 1 h por $100.00. Ese periodo ya está pagado: estas horas se "
                        "pagan aparte.");
}

TEST_F(PaymentsTest, WhatCannotBeReadIsNeitherZeroNorNothing)
{
    hire_ana();
    till.click("Empleadas");
    till.click("Anotar horas extra");
    // Drops a table and also forgets what was read before, since a remembered result would hide
    // the failure. The status is cleared so that the message checked is a new one.
    const auto lose = [&](std::string_view table) {
        ASSERT_TRUE(app.db.run("DROP TABLE " + std::string(table)));
        app.db.memory().forget();
        app.status.reset();
        till.picture();
        EXPECT_TRUE(status().starts_with("No se pudo leer")) << table;
    };
    lose("overtime");
    // No quote without the week's hours: an amount here would pretend that there were none.
    EXPECT_EQ(till.field("Pago")->text, "");
    EXPECT_FALSE(till.shows_part("Horas extra esta semana"));
    EXPECT_FALSE(till.shows("Ninguna en las últimas semanas."));
    lose("pay_profiles");
    // Unreadable wages must not look like wages that were never set.
    EXPECT_FALSE(till.shows("Ir a Sueldos"));
    till.click("Pacas");
    lose("packs");
    EXPECT_FALSE(till.shows("Ninguna todavía."));
}

TEST_F(PaymentsTest, ABaleIsBoughtOnCreditAndPaidOff)
{
    // A small window, so that the hints push the save button towards the edge.
    till.context().set_screen({1100, 680});
    begin_shift(1'000'00);
    till.click("Pacas");
    till.click("Guardar paca");
    EXPECT_EQ(status(), "Escribe el precio total de la paca.");
    till.fill("Precio total", "1200");
    till.fill("Pagado hoy", "500");
    till.fill("Piezas", "37");
    // 1200 / 37 = 32.43.
    EXPECT_TRUE(till.shows_part("cada pieza le costó $32.43."));
    take_from_the_drawer();
    const Drawn* save = till.find("Guardar paca");
    EXPECT_EQ(save->seen.max.y, save->rect.max.y) << "below all that was said";
    till.click("Guardar paca");
    EXPECT_EQ(status(), "Paca de $1,200.00 guardada. Queda a deber $700.00.");
    EXPECT_EQ(till.field("Precio total")->text, "");
    EXPECT_EQ(app.payments.pack_form.source, "caja");

    till.click("Abonar");
    till.fill("Abono", "200");
    take_from_the_drawer(1); // the bale's form still shows it
    till.click("Registrar abono");
    EXPECT_EQ(status(), "Abono de $200.00 registrado. Resta $500.00.");
    till.click("Abonar");
    // Nothing typed: the form opens with the remaining $500.00.
    till.click("Registrar abono");
    EXPECT_EQ(status(), "Paca de Sin proveedor liquidada.");
    EXPECT_FALSE(till.shows("Se debe a proveedores"));
    // 1,000 less 500 and 200. The last 500 came from the own purse, because each instalment form
    // starts with the default source again.
    EXPECT_EQ(in_drawer(), 300'00);
}

TEST_F(PaymentsTest, ABalesDayEndsWithTheLogout)
{
    begin_shift();
    till.click("Pacas");
    till.click("11/03/2026");
    till.click("2");
    till.fill("Precio total", "1200");
    till.click("Guardar paca");
    EXPECT_SHOWN("02/03/2026"); // the next one of the same day
    // Logging in again drops the chosen day, so the next bale is dated by the clock, March 11.
    log_in(rosa);
    show(Screen::Pagos);
    till.fill("Precio total", "900");
    till.click("Guardar paca");
    EXPECT_EQ(app.db.values<std::string>("SELECT day FROM packs ORDER BY id").value(),
              (Texts{"2026-03-02", "2026-03-11"}));
}

TEST_F(PaymentsTest, TheMonthsAndTheRegime)
{
    pay_ana("2026-03-06");
    EXPECT_SHOWN("-$1.04");
    EXPECT_SHOWN("ISR aprox. (RESICO 1.0 %)");
    EXPECT_FALSE(till.shows("Mes siguiente ›"));
    // Three months back from March crosses into the previous year, where March's payment no longer
    // counts.
    for (int month = 0; month < 3; ++month)
        till.click("‹ Mes anterior");
    EXPECT_SHOWN("diciembre 2025");
    EXPECT_FALSE(till.shows("-$1.04"));

    till.click("RESICO");
    till.click("Actividad Empresarial");
    EXPECT_SHOWN("lo calcula su contador");
    EXPECT_EQ(audited("configuracion").size(), 1u);
}

} // namespace
} // namespace tendora
