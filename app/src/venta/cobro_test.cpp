/*
 * Tries the charge window as a cashier would, with keys, clicks and scans against a real database
 * and a recording printer. A table test first covers how typed amounts become a Tender; the rest
 * go through the SaleScreen fixture and check the window, the stored sales and the paper. In
 * enter() an empty text is a bare Enter, so "blusa", "", "", "" rings up a blouse, opens the
 * charge, pays exactly and closes the last window. A blouse costs $120.00 and trousers $280.00,
 * which the expected amounts rest on. The later tests follow a ticket that an exchange interrupts.
 */
#include "comun/fechas.h"
#include "db/ventas/cancelacion.h"
#include "plataforma/navegador.h"
#include "servicios/ticket_en_curso.h"
#include "venta/cobro.h"
#include "venta/pago.h"
#include "venta/pantalla_test.h"

namespace tendora {
namespace {

TEST(Tender, SaysWhatIsMissingOrWrong)
{
    struct Case {
        ChargeDialog typed;
        std::string verdict;
        Cents exchange_credit = 0;
    };
    // Every case has a total of $430.50 and $100.00 usable from the wallet. Nothing typed means
    // exact cash, hence no change; 400 + 100 from the wallet leaves $69.50. Card 330.51 with the
    // wallet passes the total by one cent. With a credit of $450.00 the missing $19.50 in pieces
    // is reported before the unreadable amount, and a credit equal to the total leaves nothing to
    // pay.
    const Case cases[]{
        {{}, "$0.00"},
        {{.cash_received = "500"}, "$69.50"},
        {{.cash_received = "400"}, "-$30.50"},
        {{.card = "400", .transfer = "30.50"}, "$0.00"},
        {{.cash_received = "400", .wallet_amount = "100"}, "$69.50"},
        {{.wallet_amount = "100", .card = "330.51"},
         "Lo cobrado con tarjeta o transferencia no puede ser mayor al total."},
        {{.wallet_amount = "100.01"}, "Del monedero se pueden usar hasta $100.00."},
        {{.card = "."}, "Revisa las cantidades."},
        {{.card = "."}, "En un cambio no se devuelve dinero: agrega prendas por al menos $19.50.", 450'00},
        {{}, "$0.00", 430'50}};
    for (const Case& tried : cases) {
        const Tender tender = read_tender(tried.typed, {430'50, tried.exchange_credit, 100'00});
        EXPECT_EQ(tender.problem.empty() ? format_money(tender.change) : tender.problem, tried.verdict);
    }
}

TEST_F(SaleScreen, AHeldEnterNeitherChargesNorHidesTheChange)
{
    // One real press followed by three marked as repeats, all handled before the picture is
    // checked.
    const auto hold_enter = [&] {
        till.push_key(Key::enter);
        for (int repeat = 0; repeat < 3; ++repeat)
            till.push_key(Key::enter, {}, true);
        till.picture();
    };
    enter({"blusa"});
    // The press opens the charge window; its repeats must not confirm it, though an empty field
    // would already cover the total.
    hold_enter();
    EXPECT_TRUE(sales().empty());
    enter({"50"});
    EXPECT_TRUE(till.shows("Falta: $70.00"));
    // The refused "50" is replaced, not continued: 500 less 120 leaves the expected $380.00.
    till.type("500");
    hold_enter();
    EXPECT_TRUE(till.shows("Venta registrada") && till.shows("Cambio: $380.00"));
    // One paper and one drawer pulse show that the repeats did not charge again, and the window
    // with the change is still open.
    EXPECT_EQ(printer.papers.size(), 1u);
    EXPECT_EQ(printer.pulses, 1);

    till.press(Key::enter);
    EXPECT_TRUE(till.shows("Recibido $500.00 · Total $120.00"));
    // The change stays in sight after the window is closed and goes when the next piece is rung
    // up.
    enter({"10"});
    EXPECT_FALSE(till.shows("CAMBIO A ENTREGAR"));
}

TEST_F(SaleScreen, ACodeScannedIntoTheChargeIsNoPayment)
{
    enter({"blusa", ""});
    // The code arrives as one burst of text with Enter behind it. Neither Enter may charge, and
    // the change of $0.00 shows that the code did not stay in the cash field.
    till.push_text("7500766123456");
    till.push_key(Key::enter);
    till.push_key(Key::enter); // some scanners end with two
    enter({"7500766123456"});
    EXPECT_TRUE(sales().empty());
    EXPECT_TRUE(till.shows("Cambio: $0.00"));

    // After the pause a typed amount followed by Enter is a payment again.
    till.wait(1);
    enter({"500"});
    EXPECT_TRUE(till.shows("Venta registrada") && till.shows("Cambio: $380.00"));
}

TEST_F(SaleScreen, ADoubleClickSellsOnceAndACardLeavesTheDrawerShut)
{
    enter({"blusa"});
    // The second click falls when the charge window is already open and must not press anything in
    // it.
    till.double_click(till.find("Cobrar (F12)")->rect.center());
    till.fill("Tarjeta", "120");
    till.double_click(till.find("Cobrar (Enter)")->rect.center());
    EXPECT_EQ(sales().size(), 1u);
    EXPECT_TRUE(till.shows("Tarjeta: $120.00"));
    EXPECT_EQ(printer.pulses, 0);
    // Without cash there is no change to remember, so last_change stays empty.
    EXPECT_FALSE(printer.printed("Efectivo") || app.sale.last_change);
}

TEST_F(SaleScreen, AWalletThatCannotBeReadIsNotPaidInCash)
{
    ASSERT_TRUE(adjust_wallet(app.db, rosa, marta, 80'00, "Regalo"));
    enter({"blusa", "6145550142", ""});
    // With $50.00 from the wallet, $70.00 of the blouse would be assumed as cash.
    till.fill("Monedero", "50");
    // Renaming the table makes the wallet unreadable while the customer is still there. The charge
    // must be refused and the customer kept, not treated as someone without a wallet.
    ASSERT_TRUE(app.db.run("ALTER TABLE wallet RENAME TO unreadable"));
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("No se pudo leer el monedero del cliente. Intenta de nuevo."));
    EXPECT_TRUE(sales().empty() && app.sale.sale_customer);

    ASSERT_TRUE(app.db.run("ALTER TABLE unreadable RENAME TO wallet"));
    // Nothing is typed again: the same window charges once the wallet can be read, with the $50.00
    // still in its field.
    till.press(Key::enter);
    ASSERT_EQ(sales().size(), 1u);
    EXPECT_EQ(std::tuple(sales()[0].customer_id, sales()[0].wallet_used), std::tuple(marta, 50'00));
}

TEST_F(SaleScreen, ADecimalCommaIsRefusedOnConfirmingAndNotWhileItIsTyped)
{
    enter({"12,50"});
    EXPECT_EQ(status(), "\"12,50\" no es un precio, código ni prenda registrada.");
    app.sale.price_entry.clear();
    enter({"blusa", ""});
    // The comma is ignored while typing, so the text counts as 125 and leaves $5.00 of change.
    till.type("1,25");
    EXPECT_TRUE(till.shows("Cambio: $5.00"));
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("\"1,25\" no es una cantidad válida: los centavos van con punto."));
    // Next to a refusal no change may be shown, or the cashier might hand it over.
    EXPECT_FALSE(till.shows_part("Cambio: "));
    EXPECT_TRUE(sales().empty());
    // Typing replaces the refused text and clears the error; 1250 less 120 is the $1,130.00
    // expected below.
    till.type("1250");
    EXPECT_FALSE(till.shows_part("no es una cantidad válida"));
    till.press(Key::enter);
    EXPECT_EQ(sales().at(0).change_given, 1'130'00);
}

TEST_F(SaleScreen, TheWalletPaysPartAndTheReceiptGoesToThePhone)
{
    ASSERT_TRUE(adjust_wallet(app.db, rosa, marta, 80'00, "Regalo"));
    enter({"pantalon", "6145550142", ""});
    // The button offers the whole balance, as it is less than the $280.00 due. After $80.00 and a
    // transfer of $150.00, $50.00 remain, so $100.00 in cash gives $50.00 back.
    till.click("Usar $80.00");
    till.fill("Transferencia", "150");
    till.fill("Efectivo", "100");
    till.press(Key::enter);
    const Sale sale = sales().at(0);
    EXPECT_EQ(std::tuple(sale.customer_id, sale.wallet_used, sale.transfer, sale.change_given),
              std::tuple(marta, 80'00, 150'00, 50'00));
    EXPECT_TRUE(till.shows("Ticket 1 · Total $280.00") && till.shows("Marta Ríos · monedero $0.00"));
    EXPECT_TRUE(printer.printed("Pagado con puntos") && printer.printed("Tus puntos"));
    EXPECT_FALSE(app.sale.sale_customer);

    std::string link;
    bool has_browser = false;
    // Stands in for the browser: it keeps the address and answers as has_browser says, so both a
    // failure and a success can be tried.
    set_browser_for_tests([&](const std::string& address) {
        link = address;
        return has_browser;
    });
    const auto send = [&] {
        till.click("Enviar por WhatsApp");
        return !till.shows("No se abrió el navegador.");
    };
    EXPECT_FALSE(send());
    has_browser = true;
    EXPECT_TRUE(send());
    // The stub refers to local variables of this test, so it has to be removed before they go out
    // of scope.
    set_browser_for_tests({});
    EXPECT_TRUE(link.starts_with("https://wa.me/526145550142?text=%C2%A1Gracias%20por")) << link;
    // The message closes its block of fixed-width text after exactly one line break, not after an
    // empty line.
    EXPECT_TRUE(link.ends_with("%0A%60%60%60") && !link.ends_with("%0A%0A%60%60%60")) << link;

    till.fill("10 dígitos", "614 555");
    till.press(Key::enter); // only leaves the field
    EXPECT_TRUE(till.shows("Escribe el número a 10 dígitos."));
    EXPECT_FALSE(till.enabled("Enviar por WhatsApp"));
    till.press(Key::enter);
    EXPECT_FALSE(app.modal.is_open());
}

TEST_F(SaleScreen, ARefusedSaleKeepsEverything)
{
    // Any insert into movements now fails, so the database refuses the sale midway.
    ASSERT_TRUE(
        app.db.run("CREATE TRIGGER full BEFORE INSERT ON movements BEGIN SELECT RAISE(ABORT,'lleno'); END"));
    enter({"blusa", "", "200"});
    EXPECT_TRUE(till.shows_part("lleno"));
    EXPECT_TRUE(printer.received.empty());
    ASSERT_TRUE(app.db.run("DROP TRIGGER full"));
    // Enter alone is enough: piece and cash were kept, and 200 less 120 gives the $80.00.
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("Cambio: $80.00") && till.shows("Venta registrada"));
}

TEST_F(SaleScreen, AnExchangeIsChargedWithItsApprovalUntilTheTillChangesHands)
{
    log_in(ana);
    enter({"blusa", "", "", ""});
    ExchangeReturn exchange = offer_exchange(app.db, 1, {{0, 1}}).value();
    exchange.approver = rosa;
    begin_exchange(app, exchange);
    enter({"blusa"});
    log_in(ana);
    // A new login keeps the exchange but drops its approval.
    EXPECT_FALSE(app.sale.pending_exchange->approver);
    begin_exchange(app, exchange);
    // One second past the lock time; locking the till drops the approval just as a login does.
    till.wait(60. * static_cast<double>(app.settings.lock_minutes) + 1);
    EXPECT_FALSE(app.sale.pending_exchange->approver);
    enter({everybodys_pin});

    begin_exchange(app, exchange);
    till.press(Key::f10);
    EXPECT_EQ(status(), "Un cambio se cobra de contado (F12).");
    // Trousers for $280.00 less the $120.00 of the returned blouse make the $160.00.
    enter({"pantalon", "", ""});
    EXPECT_TRUE(till.shows("Ticket 2 · Total $160.00"));
    EXPECT_TRUE(printer.printed("Saldo a favor (cambio"));
    EXPECT_FALSE(app.sale.pending_exchange);
}

constexpr std::string_view bring_back = "Deshacer: ticket en curso (Ctrl+Z)";

TEST_F(SaleScreen, ATicketThatAnExchangeInterruptsCanBeBroughtBack)
{
    enter({"blusa", "", "", ""});
    // This ticket, with its customer and two pieces, is the one that the exchange sets aside.
    enter({"6145550142", "2*pantalon"});
    begin_exchange(app, offer_exchange(app.db, 1, {{0, 1}}).value());
    till.picture();
    EXPECT_FALSE(app.sale.sale_customer) << "it is somebody else's exchange";
    enter({"blusa", "pantalon"});
    till.press(Key::del); // an undo step of its own
    enter({"", ""});
    EXPECT_EQ(sales().size(), 2u) << till.everything();
    till.press(Key::enter);

    till.wait(60);
    EXPECT_EQ(load_draft(app.db), format_draft({})) << "after a new start nobody would know whose it is";
    till.click(bring_back);
    EXPECT_EQ(lines(), Texts{"2 Pantalón $560.00"});
    EXPECT_EQ(app.sale.sale_customer->customer_id, marta);
    // Undoing once more must not change the ticket that was just brought back.
    till.press(Key('Z'), {.ctrl = true});
    EXPECT_EQ(lines(), Texts{"2 Pantalón $560.00"});
}

TEST_F(SaleScreen, AnInterruptedTicketThatWasRungUpAgainIsSoldOnce)
{
    enter({"blusa", "", "", ""});
    enter({"pantalon", "blusa"});
    begin_exchange(app, offer_exchange(app.db, 1, {{0, 1}}).value());
    // Same pieces as the interrupted ticket, but sold under the exchange, so the offer to bring it
    // back has to remain.
    enter({"blusa", "pantalon", "", "", ""});
    EXPECT_TRUE(till.shows(bring_back)) << "the exchange took the same pieces";
    // Now the same pieces are sold without an exchange. That counts as the interrupted ticket, and
    // the login below must not bring it up a second time.
    enter({"blusa", "pantalon", "", "", ""});
    EXPECT_EQ(sales().size(), 3u);
    log_in(ana);
    EXPECT_EQ(lines(), Texts{});
}

TEST_F(SaleScreen, AnExchangePaysForThePiecesThatItsCustomerHadOnTheTicket)
{
    const auto exchange_blouse = [&] {
        begin_exchange(app, offer_exchange(app.db, 1, {{0, 1}}).value());
        till.picture();
    };
    enter({"3*blusa", "", "", ""});
    enter({"pantalon"});
    // Typed but not entered: the price is part of what is interrupted and has to come back with
    // the trousers.
    till.type("50");
    exchange_blouse();
    enter({"99"});
    exchange_blouse(); // there was one more to give back
    till.click(bring_back);
    EXPECT_EQ(lines(), Texts{"1 Prenda $99.00"});
    till.press(Key::del);
    till.wait(11);
    till.type("6145550142"); // in sight, unlike the price that comes back
    till.click(bring_back);
    enter({"", "", ""});
    // Trousers for $280.00 and the price of $50.00 that came back make $330.00; the blouse pays
    // $120.00 of it.
    EXPECT_EQ(sales().at(0).total, 330'00);
    EXPECT_EQ(sales().at(0).credit_used, 120'00);

    enter({"pantalon"});
    exchange_blouse();
    enter({"6145550142"});
    till.click("Cancelar cambio");
    till.click(bring_back);
    EXPECT_FALSE(app.sale.sale_customer) << "she was there for the exchange";
    exchange_blouse();
    enter({"pantalon", "", "", ""}); // rung up again instead
    log_in(ana);
    EXPECT_FALSE(till.shows(bring_back));
    EXPECT_EQ(lines(), Texts{});
}

TEST_F(SaleScreen, TheMorningBeginsWithTheNextCustomer)
{
    enter({"blusa", "", "200", ""});
    // A customer and an exchange but no piece yet, so the login below may clear both.
    enter({"6145550142"});
    begin_exchange(app, offer_exchange(app.db, 1, {{0, 1}}).value());
    till.picture();
    EXPECT_TRUE(till.shows("CAMBIO A ENTREGAR")) << till.everything();
    log_in(ana);
    EXPECT_FALSE(till.shows("CAMBIO A ENTREGAR"));
    EXPECT_FALSE(app.sale.sale_customer || app.sale.pending_exchange);

    // With pieces on the counter all of it stays; but a closed day gives nothing back.
    begin_exchange(app, offer_exchange(app.db, 1, {{0, 1}}).value());
    enter({"blusa"});
    log_in(rosa);
    // Moves the clock past midnight with the exchange still pending, so the charge must be refused
    // for its date.
    set_clock_for_tests(DateTime{add_days(local_today(), 1), 9, 0, 0});
    enter({"", ""});
    EXPECT_TRUE(till.shows_part("tickets del mismo día")) << till.everything();
    EXPECT_EQ(sales().size(), 1u);
    // The test clock outlives this test unless it is reset.
    set_clock_for_tests({});
}

TEST_F(SaleScreen, AnExchangeTakesNothingFromTheTicketThatGotTheNumber)
{
    enter({"blusa", "", "", ""});
    begin_exchange(app, offer_exchange(app.db, 1, {{0, 1}}).value());
    // Deleting the ticket frees its number, and the next sale, of a coat, becomes ticket 1. The
    // exchange still points at that number and must not take its credit from the stranger's
    // ticket.
    ASSERT_TRUE(delete_ticket(app.db, rosa, 1));
    const Cart strangers{{{.description = "Abrigo", .price = 500'00}}};
    ASSERT_EQ(register_simple_sale(app.db, rosa, app.shift->id, strangers, 0, 500'00)->sale_id, 1);

    enter({"600", "", ""});
    EXPECT_TRUE(till.shows_part("El ticket 1 cambió desde que elegiste las prendas.")) << till.everything();
    till.press(Key::esc);
    till.click("Cancelar cambio");
    enter({"", ""});
    // Without the exchange the piece is sold at its full $600.00, with no credit taken off.
    EXPECT_TRUE(till.shows("Ticket 2 · Total $600.00")) << till.everything();
}

} // namespace
} // namespace tendora
