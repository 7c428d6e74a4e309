/*
 * Plays the cash cut through the screen as an employee, and as an administrator where that changes
 * the path. Each test starts with the cut begun on a shift opened with $500.00, so that is the
 * expected cash until something is sold or withdrawn. The tests follow the verdict on a count, the
 * way back to counting, the PINs, and what happens when cash or shifts change in the middle of a
 * cut.
 */
#include "caja/corte.h"
#include "caja/pantalla_test.h"
#include "db/ventas/ventas.h"
#include "pruebas/almacen/clientela.h"
#include "servicios/cajon.h"

namespace tendora {
namespace {

class CashCutTest : public CashScreenTest {
protected:
    CashCutTest()
    {
        // Otherwise the question about the drawer would come up and take the first Enter, as the
        // test that turns it on again shows.
        app.settings.open_drawer = false;
        app.user = ana;
        begin_shift(500'00);
        till.picture();
        till.click("Hacer corte");
    }
};

TEST_F(CashCutTest, TenPesosMoreOrLessStillFit)
{
    struct Case {
        std::string_view counted;
        std::string_view result;
        bool fits;
    };
    // The four cases sit on both sides of the tolerance. 490 is 1000 cents short and closes the
    // shift, 489.99 is 1001 short and does not, and the same goes for too much.
    const Case cases[] = {{"490", "Cuadra exacto (faltan $10.00)", true},
                          {"489.99", "No cuadra: faltan $10.01.", false},
                          {"510", "Cuadra exacto (sobran $10.00)", true},
                          {"510.01", "No cuadra: sobran $10.01.", false}};
    for (const auto& [counted, result, fits] : cases) {
        app.cash.cut = {.started = true};
        // A count that fits closes the shift, so the next case may need a new one. After one that
        // does not fit, the same shift goes on with an emptied form.
        if (!app.shift)
            begin_shift(500'00);
        till.picture();
        count(counted);
        EXPECT_TRUE(till.shows(result)) << counted << "\n" << till.everything();
        EXPECT_EQ(!app.shift, fits) << counted;
    }
}

TEST_F(CashCutTest, CountsAgainUntilSomebodyGivesUp)
{
    // A low window, so that the check further down can tell whether the count field is fully in
    // sight again after the recount was allowed.
    till.context().set_screen({1100, 560});
    till.picture();
    EXPECT_FALSE(till.shows_part("$500.00")) << "the count is blind";
    count("300", "100");
    EXPECT_TRUE(till.shows("Contaste $300.00 y debía haber $500.00."));

    till.click("Contar otra vez");
    // One request is pending, and asking for it twice would make no sense.
    EXPECT_FALSE(till.enabled("Contar otra vez"));
    till.type("999999");
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("El NIP de autorización no es correcto."));
    // A refused PIN must leave the verdict standing and put nothing on record.
    EXPECT_TRUE(app.cash.cut.recounts.empty());
    till.type(everybodys_pin);
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("Conteos anteriores: $300.00")) << till.everything();
    EXPECT_EQ(till.field("Efectivo contado")->seen, till.field("Efectivo contado")->rect);
    EXPECT_EQ(audited("corte_reconteo_autorizado"),
              std::vector<std::string>{"Turno 1: no cuadró con $300.00; Rosa autorizó volver a contar"});

    // Still $20.00 short, which is beyond the tolerance, so a second verdict comes instead of a
    // closed shift. Of the $480.00, $100.00 stay as float and $380.00 are handed over.
    count("480", "100");
    till.fill("Efectivo contado", "50");
    EXPECT_EQ(app.cash.cut.counted, "50") << "it can be changed, but the shift closes with what was judged";
    EXPECT_TRUE(till.shows_part("Lo que escribiste después no cuenta.")) << till.everything();
    EXPECT_TRUE(till.shows("Se entrega $380.00 y se quedan $100.00 en caja."));
    till.click("Cerrar así");
    const Shift cut = last_cut();
    // The cut holds the judged 480, not the 50 typed afterwards, and of the earlier counts only
    // the one that was given up.
    EXPECT_EQ(cut.counted_cash, 480'00);
    EXPECT_EQ(cut.fondo_left, 100'00);
    EXPECT_EQ(cut.recounts, std::vector<Cents>{300'00});
    EXPECT_TRUE(till.shows("Faltante: $20.00"));
    EXPECT_TRUE(till.shows("Se volvió a contar. Conteos antes: $300.00"));
}

TEST_F(CashCutTest, OnlyTheCountThatIsJudgedHasAVerdict)
{
    app.user = rosa;
    till.picture();
    // Rosa is an administrator, so the information opens without a PIN, and with it a running
    // difference while she types.
    till.click("Ver información");
    till.fill("Efectivo contado", "300");
    EXPECT_TRUE(till.shows("Faltante: $200.00"));
    count("300.00");
    EXPECT_TRUE(till.shows("No cuadra: faltan $200.00."));
    // After the verdict only the verdict speaks. The running difference would say the same twice,
    // and the hint about later typing must not appear while the field still holds the judged
    // amount.
    EXPECT_FALSE(till.shows("Faltante: $200.00") || till.shows_part("no cuenta")) << till.everything();
    // 500 would fit, but it was typed after the verdict and must not look like a good count.
    till.fill("Efectivo contado", "500");
    EXPECT_FALSE(till.shows("Cuadra exacto")) << till.everything();
}

TEST_F(CashCutTest, AnAdministratorCountsAgainAtOnce)
{
    app.user = rosa;
    count("300");
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("No cuadra: faltan $200.00.")) << "a second Enter after the NIP decides nothing";
    // No PIN is asked, and the count goes on record at once.
    till.click("Contar otra vez");
    EXPECT_EQ(app.cash.cut.recounts, std::vector<Cents>{300'00});
}

// Cash moves at five different points of the cut, and each time the count must be sent back
// without blaming anybody. The count is always 450 against $500.00 expected; the sales bring the
// expected cash to $700.00, the withdrawal brings it down to $450.00.
TEST_F(CashCutTest, CashThatMovesAfterTheCountIsNobodysShortage)
{
    const auto sell = [&](const CashPayment& payment) {
        ASSERT_TRUE(register_cash_sale(app.db, ana, app.shift->id, garment_of(200'00), payment));
        till.picture();
    };
    const auto ask_for_pin = [&] {
        till.fill("Efectivo contado", "450");
        till.click("Hacer corte y cerrar turno");
    };
    const std::pair<std::string_view, std::function<void()>> cases[] = {
        {"typed",
         [&] {
             till.fill("Efectivo contado", "450");
             sell({.cash = 200'00});
             till.click("Hacer corte y cerrar turno");
         }},
        {"PIN asked",
         [&] {
             ask_for_pin();
             // The sale comes between the question and the PIN, so it is the check after the PIN
             // that has to notice it.
             sell({.cash = 200'00});
             till.type(everybodys_pin);
             till.press(Key::enter);
         }},
        {"judged",
         [&] {
             count("450");
             // A card payment leaves the expected cash as it was, so the verdict stays.
             sell({.card = 200'00});
             EXPECT_TRUE(till.shows("No cuadra: faltan $50.00.")) << "no cash has moved";
             sell({.cash = 200'00});
         }},
        {"waiting for leave to count again",
         [&] {
             count("450");
             till.click("Contar otra vez");
             // While these three digits stand in the PIN field, the form does not go back to
             // counting, or the next three would end up as a count. Enter then refuses 123999 and
             // empties the field, and the recount that was put off takes place.
             till.type("123");
             sell({.cash = 200'00});
             EXPECT_TRUE(till.shows("No cuadra: faltan $50.00.")) << "nobody's PIN goes into the count";
             till.type("999");
             till.press(Key::enter);
         }},
        {"about to close", [&] {
             count("450");
             // No picture is drawn between the withdrawal and the closing, so the form still
             // believes in $500.00 and only the comparison made while closing can catch it. That
             // the count now equals the expected cash does not matter: it was judged against
             // another figure.
             ASSERT_TRUE(withdraw_cash(app.db, rosa, app.shift->id, 50'00, "Bolsas", {}));
             close_with_mismatch(app, app.shift->id);
             till.picture();
         }}};
    for (const auto& [state, reach] : cases) {
        SCOPED_TRACE(state);
        app.cash.cut = {.started = true};
        if (!app.shift)
            begin_shift(500'00);
        till.picture();
        reach();
        // However far the cut had got, the shift is still open.
        ASSERT_TRUE(app.shift);
        EXPECT_TRUE(till.shows("Entró o salió efectivo después de contar. Cuenta otra vez.")) << till.everything();
        EXPECT_TRUE(till.shows("Conteos anteriores: $450.00"));
        EXPECT_FALSE(till.shows("Tu NIP:") || till.shows("Autoriza:"));

        // After the withdrawal there really are $450.00, after a cash sale $700.00. Both fit, so
        // the shift closes and the next state begins with a new one.
        count(state == "about to close" ? "450" : "700");
        EXPECT_EQ(last_cut().expected_cash, last_cut().counted_cash);
        EXPECT_EQ(last_cut().recounts, std::vector<Cents>{450'00});
    }
}

TEST_F(CashCutTest, OnlyAmountsThatMakeSenseCloseTheShift)
{
    struct Case {
        std::string_view counted;
        std::string_view fondo;
        bool may_close;
    };
    // A blank float means none, while a lone point is not an amount. The float may equal the count
    // but not exceed it by a cent.
    for (const auto& [counted, fondo, may_close] : {Case{"", "", false},
                                                    {"500", " ", true},
                                                    {"500", ".", false},
                                                    {"500", "500", true},
                                                    {"500", "500.01", false}}) {
        app.cash.cut.counted = counted;
        app.cash.cut.fondo = fondo;
        till.picture();
        EXPECT_EQ(till.enabled("Hacer corte y cerrar turno"), may_close) << counted << " / " << fondo;
    }
    // Still the last case of the table, with a float one cent too high.
    EXPECT_TRUE(till.shows("El fondo no puede ser más que el efectivo contado."));

    till.fill("Fondo", "");
    till.click("Hacer corte y cerrar turno");
    till.fill("Efectivo contado", ""); // an emptied count is not a count of nothing
    till.fill("Tu NIP", everybodys_pin);
    EXPECT_FALSE(till.enabled("Sí, cerrar turno"));
    // Enter must not get past what the disabled button refuses.
    till.press(Key::enter);
    EXPECT_FALSE(app.cash.cut.mismatch);
    EXPECT_TRUE(get_open_shift(app.db).value());
}

TEST_F(CashCutTest, AsksForTheRightPin)
{
    // Low enough that the error would be out of sight if the form did not scroll to it.
    till.context().set_screen({1100, 560});
    till.picture();
    till.fill("Efectivo contado", "500");
    till.click("Hacer corte y cerrar turno");
    till.type("999999");
    till.press(Key::enter);
    const Drawn* error = till.find("Tu NIP no es correcto; el corte no se hizo.");
    ASSERT_TRUE(error);
    EXPECT_EQ(error->seen, error->rect) << "in sight, also in a low window";
    till.type(everybodys_pin); // the emptied field has the keyboard again
    till.press(Key::enter);
    EXPECT_FALSE(app.shift);
    EXPECT_EQ(last_cut().closer, "Ana");
}

TEST_F(CashCutTest, AFailedCloseKeepsWhatWasTyped)
{
    till.fill("Notas", "Billete roto");
    till.fill("Efectivo contado", "400");
    till.click("Hacer corte y cerrar turno");
    till.type(everybodys_pin);
    till.press(Key::enter);
    // The count of 400 is already judged, but the float can still be changed, and it is held
    // against that count.
    till.fill("Fondo", "450");
    EXPECT_FALSE(till.enabled("Cerrar así")) << "more than was counted";
    till.fill("Fondo", "100");
    // Changes the PIN after it was accepted. The closing checks the typed one once more, and this
    // is how the test makes it fail at the last step.
    ASSERT_TRUE(app.db.run("UPDATE users SET pin_hash=?2 WHERE id=?1", ana.id, cheap_pin_hash("4821")));
    till.click("Cerrar así");
    EXPECT_TRUE(till.shows("Tu NIP no es correcto; el corte no se hizo.")) << till.everything();
    // Only the PIN is emptied, so the cut can be finished without typing the rest again.
    EXPECT_EQ(till.field("Notas")->text, "Billete roto");
    EXPECT_EQ(till.field("Tu NIP")->text, "");
    EXPECT_TRUE(app.shift);
}

TEST_F(CashCutTest, BelongsToOneShift)
{
    till.fill("Efectivo contado", "500");
    till.click("Hacer corte y cerrar turno");
    till.type(everybodys_pin);
    // Somebody else closes the shift while a correct PIN is waiting for its Enter.
    ASSERT_TRUE(close_shift(app.db, rosa, everybodys_pin, {.shift_id = app.shift->id, .counted = 500'00}));
    begin_shift(500'00);
    till.picture();
    // This Enter was meant for the earlier shift. The form has been emptied for the new one, so it
    // must not close that.
    till.press(Key::enter);
    EXPECT_TRUE(get_open_shift(app.db).value());
    EXPECT_TRUE(till.shows("Hacer corte")) << till.everything();
}

TEST_F(CashCutTest, AnEarlierCutDoesNotPassForOneMadeElsewhere)
{
    till.fill("Efectivo contado", "500");
    till.click("Hacer corte y cerrar turno");
    till.type(everybodys_pin);
    till.press(Key::enter);
    ASSERT_TRUE(till.shows("Cuadra exacto"));
    begin_shift(80'00);
    // This picture matters: it shows the new shift, which makes the form forget the earlier cut
    // before the shift is closed elsewhere.
    till.picture();
    ASSERT_TRUE(close_shift(app.db, rosa, everybodys_pin, {.shift_id = app.shift->id, .counted = 0}));
    till.picture();
    EXPECT_TRUE(till.shows("No hay turno abierto."));
    // The last cut was $80.00 short, so the verdict of the one before would be a wrong statement
    // about it.
    EXPECT_FALSE(till.shows("Cuadra exacto"));
}

TEST_F(CashCutTest, TheClosingSentenceClaimsNoReceiptThatWasNotPrinted)
{
    app.settings.print_ticket = false;
    count("500");
    EXPECT_EQ(status(), "Turno cerrado. Contado $500.00.");
    EXPECT_TRUE(printer.papers.empty());
}

TEST_F(CashCutTest, OneEnterAnswersOneQuestion)
{
    app.settings.open_drawer = true;
    till.fill("Efectivo contado", "500");
    till.click("Hacer corte y cerrar turno");
    till.type(everybodys_pin);
    // Puts the drawer question on top of a PIN that is typed and ready to be confirmed.
    ask_to_open_drawer(app, "Para contar el dinero del corte.");
    till.picture();
    till.press(Key::enter);
    EXPECT_FALSE(app.drawer_confirm);
    EXPECT_TRUE(app.shift) << "the drawer's Enter must not close the shift";
    // The PIN has survived the drawer question, and a second Enter is what it takes.
    till.press(Key::enter);
    EXPECT_FALSE(app.shift);
}

TEST_F(CashCutTest, EmployeesSeeTheExpectedCashOnlyWithAnApproval)
{
    constexpr std::string_view expected = "Efectivo que debe haber en caja: $500.00";
    till.click("Ver información");
    EXPECT_TRUE(till.shows("Ver la información antes del corte necesita autorización de administración."));
    // Going back withdraws the request, and the authorization form goes with it.
    till.click("Regresar");
    EXPECT_FALSE(till.shows("Autoriza:"));

    till.click("Imprimir corte parcial");
    // Asking alone neither shows the figure nor prints it.
    EXPECT_FALSE(till.shows(expected));
    EXPECT_TRUE(printer.papers.empty());
    till.type(everybodys_pin);
    till.click("Autorizar e imprimir");
    // The approval was for printing, yet it shows the figure on screen as well. One paper comes
    // out, and the shift stays open.
    EXPECT_TRUE(till.shows(expected)) << till.everything();
    EXPECT_EQ(printer.papers.size(), 1);
    EXPECT_EQ(status(), "Ticket enviado a la impresora.");
    EXPECT_TRUE(till.shows("= Efectivo que debe haber"));
}

} // namespace
} // namespace tendora
