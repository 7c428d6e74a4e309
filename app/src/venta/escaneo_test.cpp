// Quick hands: what is typed or scanned for the ticket reaches it, whatever lies over the screen, or the program
// says that it didn't.
#include "estado/calculadora.h"
#include "estado/impresion.h"
#include "servicios/comprobante.h"
#include "venta/pantalla_test.h"

namespace tendora {
namespace {

// With 13 digits it is long enough to be found within another text.
constexpr std::string_view blouse = "7501031311309";
constexpr std::string_view skirt = "1025"; // the shop's own code; it could be a price

// Adds to the sale screen two garments with codes, one long and one short enough to be taken for a
// price, so that the tests can scan them where an amount, a name or nothing is expected.
class QuickHands : public SaleScreen {
protected:
    QuickHands()
    {
        const Id id = add_category("Falda", 90'00, 10);
        // EXPECT and not ASSERT, which returns from the function and so can't be used in a
        // constructor.
        EXPECT_TRUE(app.db.run("UPDATE categories SET barcode=?1 WHERE name='Blusa'", blouse));
        EXPECT_TRUE(app.db.run("UPDATE categories SET barcode=?2 WHERE id=?1", id, skirt));
        till.picture();
    }

    void switch_off(std::string_view name)
    {
        // The code stays with the category, which is what lets the entry recognize it and refuse
        // it by name.
        ASSERT_TRUE(app.db.run("UPDATE categories SET active=0 WHERE name=?1", name));
        till.picture();
    }

    void open_charge()
    {
        till.press(Key::f12);
        // A failed ASSERT leaves this helper alone; the test that called it goes on.
        ASSERT_TRUE(till.shows("Efectivo recibido:"));
    }
};

TEST_F(QuickHands, EveryCustomersFirstGarmentIsCharged)
{
    // The first Enter adds the garment, the next opens the charge. From the second round on, the
    // garment is entered while the window of the sale before is still open, and must reach the new
    // ticket.
    for (const std::string_view garment : {blouse, skirt, std::string_view("280")}) {
        enter({garment, "", ""}); // the second Enter charges; nobody answers "Venta registrada"
        EXPECT_TRUE(till.shows("Venta registrada"));
    }
    EXPECT_EQ(sales().size(), 3u);
    // $120.00, $90.00 and $280.00: none was lost or charged twice.
    EXPECT_EQ(sales()[0].total + sales()[1].total + sales()[2].total, 490'00);
    till.press(Key('3'), {.alt = true}); // Falda
    enter({blouse});
    EXPECT_EQ(lines(), (Texts{"1 Falda $90.00", "1 Blusa $120.00"}));

    till.press(Key::f12);
    // During the charge a tile's shortcut must not change the amount due, so the cashier is told
    // instead.
    till.press(Key('3'), {.alt = true});
    EXPECT_TRUE(till.shows("Esa prenda no está en el ticket. Regresa (Esc) y escanéala."));
    till.press(Key::enter);
    till.press(Key::f8);
    EXPECT_TRUE(till.shows("Registrar retiro (Enter)"));
}

TEST_F(QuickHands, AnUndoneStepTakesNoLaterGarmentAway)
{
    enter({"150", blouse});
    till.click("Quitar (se puede deshacer)");
    enter({skirt});
    // Undo puts back the piece that was taken off and keeps the skirt that came later; going back
    // to the earlier ticket as a whole would lose its $90.00.
    till.press(Key('Z'), {.ctrl = true});
    EXPECT_EQ(lines(), (Texts{"1 Prenda $150.00", "1 Blusa $120.00", "1 Falda $90.00"}));

    // The index counts from 0: it begins at the last of three lines and goes down to 1, as the
    // first removal leaves two.
    for (int last = 2; const std::string_view step : {"+", "−"}) { // a change by hand ends the offer
        till.click("Quitar (se puede deshacer)", last--);
        EXPECT_TRUE(till.shows("Deshacer: quitar pieza (Ctrl+Z)"));
        till.click(step);
        EXPECT_FALSE(till.shows("Deshacer: quitar pieza (Ctrl+Z)"));
    }
}

TEST_F(QuickHands, AScanMayArriveInPartsWhileTheWindowCloses)
{
    enter({"gorra"}); // refused, and still there
    // The empty Enter has the refused text refused again; then 150 replaces it, is added, and is
    // charged with two more.
    enter({"", "150", "", ""});
    ASSERT_TRUE(till.shows("Venta registrada"));
    // A space must not press the focused button, which would close the window.
    till.type(" "); // presses buttons
    till.press(Key::backspace);
    EXPECT_TRUE(till.shows("Venta registrada"));
    // The parts join to the blouse's code, and the empty Enter below sends it; with the second
    // scan that makes two. If the window swallowed the first part, the rest would be no known
    // code.
    for (const std::string_view part : {"7", "50103", "1311309"})
        till.type(part);
    enter({"", blouse});
    EXPECT_EQ(lines(), Texts{"2 Blusa $240.00"});
}

TEST_F(QuickHands, ElsewhereNothingIsSentToTheTicket)
{
    // On another screen there is no ticket in view, so typing neither closes the window nor fills
    // an entry nobody sees.
    show(Screen::Creditos);
    show_post_sale_dialog(app, {.title = "Abono registrado"});
    till.picture();
    till.type("150");
    EXPECT_TRUE(till.shows("Abono registrado"));
    EXPECT_EQ(app.sale.price_entry, "");
}

TEST_F(QuickHands, ARefusedTextGivesWayToTheNextOne)
{
    // Each refused text stays selected, so the next one takes its place instead of being added to
    // it.
    enter({"7599999999999", blouse, "gorra", "150"});
    EXPECT_EQ(lines(), (Texts{"1 Blusa $120.00", "1 Prenda $150.00"}));

    enter({"2800000"});
    // Four digits less turn 2800000 into 280. The edit ends the refusal, so the text is no longer
    // selected and the 5 goes to its end.
    till.press(Key::end);
    for (int digit = 0; digit < 4; ++digit)
        till.press(Key::backspace);
    EXPECT_EQ(app.sale.price_entry, "280");
    till.click("Pantalón"); // a half-typed price is nothing refused
    till.type("5");
    EXPECT_EQ(app.sale.price_entry, "2805");
}

TEST_F(QuickHands, AGarmentScannedIntoAnUnfinishedTextIsCharged)
{
    enter({"gorra"});
    till.press(Key::left); // or a click, out of habit: nothing is selected any more
    till.press(Key::right);
    enter({blouse});
    // The blouse was split off and charged; "gorra" was left and refused anew, so the 15 replaces
    // it.
    EXPECT_TRUE(app.sale.entry_was_refused());
    till.type("15");
    enter({blouse});
    EXPECT_EQ(app.sale.price_entry, "15");
    // Finishes the 15 that was left: 150.
    enter({"0"});
    EXPECT_EQ(lines(), (Texts{"2 Blusa $240.00", "1 Prenda $150.00"}));
}

TEST_F(QuickHands, ACountIsForTheGarmentThatFollows)
{
    for (const std::string_view count : {"3*", "3x"}) {
        // Each round adds three by the tile, and the scan with "2*" adds two more: eight.
        till.type(count);
        till.click("Blusa");
        EXPECT_EQ(app.sale.price_entry, "");
    }
    till.type("2*");
    till.press(Key('3'), {.alt = true}); // Falda
    till.type("2*");
    enter({blouse});
    EXPECT_EQ(lines(), (Texts{"8 Blusa $960.00", "2 Falda $180.00"}));

    till.type("3x");
    // The whole text is refused. Charging one blouse without a word would lose the other two.
    enter({blouse});
    EXPECT_EQ(status(), "\"3x7501031311309\" no es un precio, código ni prenda registrada.");
    // The refused text with its count is replaced, so this is one skirt on top of two.
    enter({skirt});
    EXPECT_EQ(lines(), (Texts{"8 Blusa $960.00", "3 Falda $270.00"}));
}

TEST_F(QuickHands, ASwitchedOffCategorysCodeIsNoPrice)
{
    switch_off("Falda");
    for (const char* typed : {"1025", "2*1025"}) {
        enter({typed});
        EXPECT_TRUE(status().starts_with("\"Falda\" está desactivada")) << status();
    }
    // The $ says that it is a price, whatever the codes are.
    enter({"$1025"});
    EXPECT_EQ(lines(), Texts{"1 Prenda $1,025.00"});
}

TEST_F(QuickHands, WhatFollowsANewPhoneIsNotItsName)
{
    // An unknown phone opens a window that asks for the name. A price typed there goes to the
    // ticket and the phone is given up, with a message that says so.
    for (const std::string_view price : {"280", "2x140"}) {
        enter({"6145550199", price});
        EXPECT_EQ(status(), "614 555 0199 no quedó registrado: falta el nombre.");
    }
    enter({"6145550199"});
    till.type("Lu");
    till.wait(1);
    // The scan lands in the middle of the name: the blouse is charged, and "Lu" and "pe" still
    // join to Lupe.
    enter({blouse, "pe"});
    EXPECT_EQ(status(), "Lupe quedó registrado. Venta para Lupe.");
    // For this phone the program asks first; the scan answers neither way, and the garment is
    // added all the same.
    enter({"5555550100", blouse});
    EXPECT_EQ(status(), "555 555 0100 no quedó como cliente ni como prenda.");
    EXPECT_EQ(lines(), (Texts{"1 Prenda $280.00", "2 Prenda $280.00", "2 Blusa $240.00"}));
    EXPECT_FALSE(app.modal.is_open());
}

TEST_F(QuickHands, AGarmentScannedIntoAnAmountIsNoMoney)
{
    constexpr std::string_view notice = "Esa prenda no está en el ticket. Regresa (Esc) y escanéala.";
    // The customer is on the ticket so that the credit and layaway windows go straight to their
    // amounts.
    enter({"150", "6145550142"});
    // Scans into one window's amount and expects the number typed by hand to survive, with the
    // notice shown until the next digit. The pauses set typing by hand apart from the scanner.
    const auto scan_into = [&](Key window, std::string_view field) {
        till.press(window);
        till.type("20");
        till.wait(1);
        for (const std::string_view garment : {blouse, skirt}) {
            enter({garment});
            EXPECT_TRUE(till.shows(notice)) << field << ' ' << garment;
            EXPECT_EQ(till.field(field)->text, "20");
        }
        till.type("0");
        EXPECT_FALSE(till.shows(notice));
        EXPECT_EQ(till.field(field)->text, "200");
        till.press(Key::tab);
        // The scan first overwrites the selected 200, which has to come back selected: the 5 then
        // replaces it instead of making 2005.
        till.press(Key::tab, {.shift = true}); // selected
        till.wait(1);
        enter({blouse});
        EXPECT_EQ(till.field(field)->text, "200");
        till.type("5");
        EXPECT_EQ(till.field(field)->text, "5") << field;
        till.press(Key::esc);
    };
    scan_into(Key::f12, "Efectivo");
    scan_into(Key::f10, "Pago inicial");
    scan_into(Key::f11, "Anticipo");
    scan_into(Key::f9, "Porcentaje");
    scan_into(Key::f8, "Cantidad");

    open_charge();
    enter({"100"});
    // Neither code may count as cash: 1025 would more than pay the $150.00.
    for (const std::string_view garment : {blouse, skirt}) {
        till.wait(1);
        enter({garment});
        EXPECT_TRUE(till.shows(notice));
        EXPECT_TRUE(till.shows("Falta: $50.00")) << garment;
    }
    till.type("120");
    EXPECT_TRUE(till.shows("Falta: $30.00")) << "the refused cash is still to be replaced";
    till.press(Key::esc);

    open_charge();
    enter({blouse});
    till.wait(1);
    till.press(Key::enter); // the customer leaves without it
    enter({"150"});
    open_charge();
    EXPECT_FALSE(till.shows(notice)) << "it was the sale before";
    // $1,025.00 for a ticket of $150.00 gives $875.00 back.
    till.type(skirt); // by hand it is what the customer gave
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("Cambio: $875.00"));
}

TEST_F(QuickHands, ANameTouchedByAccidentCatchesNoCode)
{
    enter({"150"});
    till.click("Prenda");
    till.type("Su");
    // Esc drops the half-typed name.
    till.press(Key::esc);
    EXPECT_EQ(lines(), Texts{"1 Prenda $150.00"});

    till.click("Prenda");
    // A click on the name opens it for typing; the codes go to the ticket and the line keeps its
    // name.
    enter({blouse, skirt});
    EXPECT_EQ(lines(), (Texts{"1 Prenda $150.00", "1 Blusa $120.00", "1 Falda $90.00"}));
    till.click("Prenda");
    // 280 is no code, so it may be a name. The message tells a cashier who meant a price that none
    // was added.
    enter({"280"});
    EXPECT_EQ(status(), "La prenda se llama ahora \"280\": no se agregó ningún precio.");
}

TEST_F(QuickHands, TheCalculatorLetsGarmentsThrough)
{
    till.click("Calculadora");
    till.type("12345678"); // by hand, a number like any other
    till.wait(1);
    till.press(Key::enter);
    EXPECT_EQ(app.calculator.calculator.display, "12345678");
    till.press(Key::del);
    // The sum is left open so that the scans come between its two numbers; the 125 at the end
    // shows that no digit of a code got into it.
    till.type("100+");
    till.wait(1);
    enter({blouse, skirt, "7599999999999"});
    EXPECT_EQ(status(), "\"7599999999999\" no es un precio, código ni prenda registrada.");
    till.wait(1);
    till.type("25");
    till.press(Key::enter);
    EXPECT_EQ(app.calculator.calculator.display, "125");
    EXPECT_EQ(lines(), (Texts{"1 Blusa $120.00", "1 Falda $90.00"}));
}

TEST_F(QuickHands, APrinterThatFailsTakesNothingFromTheNextCustomer)
{
    printer.is_on = false;
    // The blouse is sold, and the next customer's is scanned before the printer has failed.
    enter({blouse, "", "", blouse});
    finish_printing();
    // With a new ticket begun, the failure may not cover the screen; the bottom bar shows it
    // instead.
    EXPECT_FALSE(till.shows("El ticket no se imprimió."));
    EXPECT_TRUE(till.find("No se pudo imprimir")); // in the bottom bar
    open_charge();
    till.type("500");
    till.press(Key::enter);
    EXPECT_EQ(sales().size(), 2u);
    // The newest sale comes first: $500.00 less $120.00.
    EXPECT_EQ(sales()[0].change_given, 380'00);
    finish_printing();
    EXPECT_TRUE(till.shows("El ticket no se imprimió."));

    // A withdrawal may go over the notice, which returns when it is closed.
    till.press(Key::f8);
    EXPECT_TRUE(till.shows("Registrar retiro (Enter)"));
    till.press(Key::esc);
    till.wait(1);
    EXPECT_TRUE(till.shows("El ticket no se imprimió."));
    // The notice is open again, and still the scan reaches the ticket.
    enter({blouse}); // without looking
    EXPECT_EQ(lines(), Texts{"1 Blusa $120.00"});
    printer.is_on = true;
    till.click("No se pudo imprimir");
    till.click("Intentar otra vez");
    EXPECT_EQ(printer.papers.size(), 1u);
    EXPECT_FALSE(app.print_failure);
}

TEST_F(QuickHands, AScanBeginsNoShift)
{
    enter({blouse});
    // Closes the shift in the database while the program still believes it is open.
    ASSERT_TRUE(app.db.run("UPDATE shifts SET closed_at=opened_at"));
    till.press(Key::f12);
    ASSERT_TRUE(till.shows("¿Abrir el cajón?")) << till.everything();
    // The scanner ends with Enter, which must not pass for a yes and open the drawer.
    enter({blouse});
    EXPECT_EQ(printer.pulses, 0);
    till.press(Key::esc);
    enter({skirt});
    EXPECT_TRUE(till.shows("Esa prenda no está en el ticket: primero inicia el turno."));
    EXPECT_FALSE(app.shift);
}

TEST_F(QuickHands, AQuestionOverTheScreenGivesWay)
{
    till.press(Key::f8);
    till.type("100");
    till.press(Key::enter);
    enter({"Cambio"});
    ASSERT_TRUE(till.shows("¿Abrir el cajón?")) << till.everything();
    // The scan dismisses the question without opening the drawer, and the garment is added.
    enter({blouse});
    EXPECT_EQ(status(), "El cajón no se abrió.");
    // Asks before it logs out; the scan turns that down too, so the second blouse joins the first.
    till.click("Cerrar sesión");
    enter({blouse});
    EXPECT_EQ(lines(), Texts{"2 Blusa $240.00"});
    EXPECT_EQ(printer.pulses, 0);

    till.press(Key::f8);
    enter({"100", "Luz"});
    ASSERT_TRUE(till.shows("¿Abrir el cajón?")) << till.everything();
    till.press(Key::f8); // the next withdrawal begins with its amount
    till.type("130");
    EXPECT_EQ(till.field("Cantidad")->text, "130");
}

TEST_F(QuickHands, AQuickHandChargesWithASecondEnter)
{
    std::size_t charged = 0;
    // The gaps between the Enters run from very quick to nearly deliberate.
    for (const double gap : {.09, .12, .2, .24}) {
        till.type("150");
        // The first adds the garment and the second opens the charge; the third must not pay
        // before the cash is typed.
        for (int enters = 0; enters < 3; ++enters) { // one too many
            till.push_key(Key::enter);
            till.picture(gap);
        }
        // Counts the sales of the rounds before, so 0 in the first; this round's sale comes with
        // the 200 below.
        EXPECT_EQ(sales().size(), charged++);
        till.type("200");
        till.press(Key::enter);
        EXPECT_TRUE(till.shows("Cambio: $50.00")) << gap << till.everything();
        till.press(Key::enter);
    }
}

} // namespace
} // namespace tendora
