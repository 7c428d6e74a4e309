/*
 * Works the sale screen as a seller does, by typing, clicking and pressing keys, and checks the
 * ticket, the status text, the price entry and the stored sales. Most tests start from the
 * fixture's open shift, with Blusa at 120.00, Pantalón at 280.00 and Marta as a customer. An empty
 * text given to enter() is Enter alone: on a ticket with lines the first one opens the charge
 * window, the next pays the exact amount in cash, and a third closes the window shown after the
 * sale.
 */
#include "venta/pantalla_test.h"

#include "pruebas/mostrador/reposo.h"
#include "servicios/ticket_en_curso.h"

namespace tendora {
namespace {

TEST_F(SaleScreen, TypedClickedAndKeyedPiecesJoinTheirLines)
{
    ASSERT_TRUE(set_category_letters(app.db, rosa, {{{1, "b"}}}));
    // "blu" is enough to find Blusa, and the double click adds two more. "99b" is a Blusa at
    // another price, so it gets a line of its own.
    enter({"150", "2*150", "blu", "99b", "pantalon*2"});
    till.double_click(till.find("Blusa")->rect.center());
    till.press(Key('2'), {.alt = true});
    // With two categories there is neither a third nor an eleventh place, so this key and the next
    // add nothing.
    till.press(Key('3'), {.alt = true});
    till.press(Key('1'), {.shift = true, .alt = true}); // the eleventh
    enter({"150"});
    EXPECT_EQ(lines(), (Texts{"4 Prenda $600.00", "3 Blusa $360.00", "1 Blusa $99.00", "3 Pantalón $840.00"}));
    // 600 + 360 + 99 + 840 = 1,899, and 4 + 3 + 1 + 3 = 11 pieces.
    EXPECT_TRUE(till.shows("$1,899.00") && till.shows("11 pieza(s)"));
}

TEST_F(SaleScreen, TheKeysCountTheActiveCategoriesOnly)
{
    for (int number = 3; number <= 21; ++number)
        add_category(fmt::format("Tipo {:02}", number), 10'00, 1);
    ASSERT_TRUE(app.db.run("UPDATE categories SET active=0 WHERE name='Tipo 03'"));
    till.type("7");
    // Without Tipo 03, place n holds Tipo n + 1 from the third on: 3 gives Tipo 04, and 0, the
    // tenth place, gives Tipo 11.
    for (const char digit : {'3', '0'})
        till.press(Key(digit), {.alt = true});
    // Shift moves 1 and 9 to places 11 and 19, but 0 remains the tenth, which is why Tipo 11 ends
    // with two pieces.
    for (const char digit : {'0', '1', '9'})
        till.press(Key(digit), {.shift = true, .alt = true});
    EXPECT_EQ(lines(), (Texts{"1 Tipo 04 $10.00", "2 Tipo 11 $20.00", "1 Tipo 12 $10.00", "1 Tipo 20 $10.00"}));
    // A bare 7 is not used up as a count by the keyed pieces.
    EXPECT_EQ(app.sale.price_entry, "7");
}

TEST_F(SaleScreen, WhatIsRefusedStaysInTheEntry)
{
    // In turn: a text that matches nothing, a price one cent above the limit, and a good price
    // with a letter that has no category.
    const std::pair<const char*, const char*> cases[]{
        {"gorra", "\"gorra\" no es un precio, código ni prenda registrada."},
        {"50000.01", "El precio máximo por pieza es $50,000. Si es un teléfono, escribe los 10 números."},
        {"80z", "La letra \"z\" no está asignada a ninguna categoría (Configuración > Letras)."}};
    for (const auto& [typed, refusal] : cases) {
        till.fill("Precio libre", typed);
        till.press(Key::enter);
        EXPECT_EQ(status(), refusal);
        EXPECT_EQ(app.sale.price_entry, typed);
    }
    EXPECT_EQ(lines(), Texts{});
}

TEST_F(SaleScreen, WhatWasTypedIsOnTheTicketBeforeItIsCharged)
{
    for (const std::string_view button : {"Cobrar (F12)", "A crédito (F10)", "Apartar (F11)", "Descuento (F9)"}) {
        enter({"blusa"});
        // Typed without Enter, so it is the click on the button that has to turn it into a line
        // before the dialog opens.
        till.type("280");
        till.click(button);
        EXPECT_TRUE(app.modal.is_open()) << button;
        EXPECT_EQ(lines(), (Texts{"1 Blusa $120.00", "1 Prenda $280.00"})) << button;
        till.press(Key::esc);
        // Emptying the ticket also discards what was typed but not entered, so the next round
        // starts clean.
        till.type("75");
        till.click("Vaciar ticket");
        EXPECT_EQ(app.sale.price_entry, "");
    }
    till.push_text("2*blusa");
    till.push_key(Key::f12);
    enter({"500", ""});
    EXPECT_EQ(sales().at(0).total, 240'00);

    enter({"blusa"});
    // Ten digits are read as a phone and not as a price, so F12 sets the customer before it opens
    // the charge window.
    till.type("6145550142");
    till.press(Key::f12);
    EXPECT_TRUE(till.shows("Cliente: Marta Ríos · monedero $0.00"));
    till.press(Key::esc);
    till.type("6145550199");
    till.press(Key::f12);
    EXPECT_TRUE(till.shows("Cliente nuevo")) << till.everything();
}

TEST_F(SaleScreen, ATextThatIsRefusedHoldsTheChargeUpOnce)
{
    enter({"blusa"});
    till.type("gorra");
    // The quick second click must not pass for the seller insisting, so the window stays shut.
    till.double_click(till.find("Cobrar (F12)")->rect.center());
    EXPECT_FALSE(app.modal.is_open());
    EXPECT_EQ(status(), "\"gorra\" no es un precio, código ni prenda registrada.");
    enter({"30"}); // takes its place
    EXPECT_EQ(lines(), (Texts{"1 Blusa $120.00", "1 Prenda $30.00"}));

    till.type("gorra");
    till.press(Key::f12);
    EXPECT_FALSE(app.modal.is_open());
    // A second, separate F12 does insist: the charge opens although the text is still refused.
    till.press(Key::f12);
    enter({"", ""});
    EXPECT_EQ(sales().at(0).total, 150'00);
    EXPECT_EQ(app.sale.price_entry, "") << "the next customer's";
}

TEST_F(SaleScreen, WithoutTheCatalogueABarcodeIsNotTakenForAPrice)
{
    ASSERT_TRUE(app.db.run("UPDATE categories SET barcode='4711' WHERE name='Blusa'"));
    // Makes every read of the categories fail. 4711 would otherwise pass as a price, being below
    // the limit.
    ASSERT_TRUE(app.db.run("ALTER TABLE categories RENAME TO unreadable"));
    enter({"4711"});
    EXPECT_EQ(lines(), Texts{});
    EXPECT_TRUE(status().starts_with("No se pudo leer"));

    ASSERT_TRUE(app.db.run("ALTER TABLE unreadable RENAME TO categories"));
    // The refused code was still in the entry, so Enter alone is enough once the table is back.
    till.press(Key::enter);
    EXPECT_EQ(lines(), Texts{"1 Blusa $120.00"});
}

TEST_F(SaleScreen, ASaleThatLostItsNewCustomerSaysSo)
{
    enter({"6145550199"});
    // Done between the phone and the name, so the customer is still registered but the wallet can
    // no longer be read for the sale.
    ASSERT_TRUE(app.db.run("ALTER TABLE wallet RENAME TO unreadable"));
    enter({"Lupe Soto"});
    EXPECT_TRUE(list_customers(app.db, "Lupe", 5, false).value().size() == 1 && !app.sale.sale_customer);
    EXPECT_TRUE(status().starts_with("No se pudo leer"));
}

TEST_F(SaleScreen, AScannersBurstLosesNothingAroundASale)
{
    ASSERT_TRUE(app.db.run("UPDATE categories SET barcode='750100000000'||id"));
    // 120 + 280 + 120 = 520, and 1,000 in cash leaves 480 in change. The Enter after the payment
    // closes the sale's window, and the last two scans begin the next ticket.
    enter({"7501000000001", "7501000000002", "7501000000001", "", "1000", "", "7501000000002", "7501000000002"});
    ASSERT_EQ(sales().size(), 1u);
    EXPECT_EQ(sales()[0].change_given, 480'00);
    EXPECT_EQ(lines(), Texts{"2 Pantalón $560.00"});
}

TEST_F(SaleScreen, RemovingCanBeUndoneOnce)
{
    enter({"blusa", "pantalon"});
    app.sale.cart.discount = 200'00;
    till.type("7");
    // With text in the entry, Delete belongs to that text and no line goes; Backspace then empties
    // the entry.
    till.press(Key::del);
    till.press(Key::backspace);
    EXPECT_EQ(lines().size(), 2u);

    till.press(Key::del);
    // The discount cannot exceed what is left: without the Pantalón the ticket is worth 120.00, so
    // 200.00 shrinks to that. Undoing has to restore the full 200.00, which gives 400 − 200 = 200
    // below.
    EXPECT_EQ(app.sale.cart.discount, 120'00);
    till.press(Key('Z'), {.ctrl = true});
    EXPECT_EQ(status(), "Se deshizo: quitar pieza");
    EXPECT_EQ(cart_total(app.sale.cart).net, 200'00);
    EXPECT_EQ(app.sale.price_entry, "");

    till.click("Vaciar ticket");
    // Undo is still offered after 9 seconds and no longer works after 11, as the second round
    // shows.
    till.wait(9);
    till.click("Deshacer: vaciar ticket (Ctrl+Z)");
    EXPECT_EQ(lines().size(), 2u);
    till.click("Vaciar ticket");
    till.wait(11);
    till.press(Key('Z'), {.ctrl = true});
    EXPECT_EQ(lines(), Texts{});
}

TEST_F(SaleScreen, ALineIsCountedRenamedAndRemovedInPlace)
{
    enter({"998*1000"});
    // From 998 the double click ends at 999, and "−" brings the line back to 998.
    till.double_click(till.find("+")->rect.center());
    till.click("−");
    till.click("Prenda");
    till.press(Key::end);
    till.press(Key::del); // meant for the name
    enter({" de lana", "50"});
    EXPECT_EQ(lines(), (Texts{"998 Prenda de lana $998,000.00", "1 Prenda $50.00"}));
    till.click("Quitar (se puede deshacer)");
    // On a line with a single piece, "−" removes the line itself.
    till.click("−");
    EXPECT_TRUE(till.shows("Ticket vacío"));
}

TEST_F(SaleScreen, OneClickTooManyTakesNoOtherGarment)
{
    for (const char* button : {"−", "Quitar (se puede deshacer)"}) {
        till.click("Blusa");
        till.click("Pantalón");
        till.click(button);
        till.wait(.45);
        // Bare button events at the pointer's present place. The first click removed the Blusa and
        // the Pantalón moved up under the pointer, so a late second click would hit the wrong
        // garment.
        till.push({.kind = InputEvent::Kind::button, .down = true});
        till.push({.kind = InputEvent::Kind::button, .down = false});
        till.picture();
        EXPECT_EQ(lines(), Texts{"1 Pantalón $280.00"}) << button;
        till.click("Vaciar ticket");
    }
}

TEST_F(SaleScreen, ALongNameIsWholeAndNothingMovesWhileItIsChanged)
{
    enter({"pantalón", "blusa"});
    // A reference into the cart's items, valid only because this test adds and removes no lines
    // after taking it.
    std::string& name = app.sale.cart.items[0].description;
    for (const std::string_view longer :
         {"Pantalón de mezclilla azul", "Pantalón de mezclilla corte recto talla 32"}) {
        name = longer;
        till.picture();
        till.move(till.find(longer)->rect.center());
        till.wait(1);
        EXPECT_TRUE(till.shows("Toca para cambiar el nombre")) << "after the whole name, if it is cut";
        // The place of the second line before the name is edited; it has to be the same while the
        // editor is open.
        const Rect below = till.find("$120.00 c/u")->rect;
        till.click(longer);
        till.type("Pants");
        EXPECT_EQ(till.find("$120.00 c/u")->rect, below);
        till.press(Key::enter);
        EXPECT_EQ(name, "Pants");
    }
}

TEST_F(SaleScreen, ALinesDiscountLeavesWithItsPieces)
{
    enter({"4*blusa"});
    till.press(Key::f9);
    till.click("Todo el ticket");
    till.click("1. Blusa ($480.00)");
    // Here 50 is a percentage: 4 × 120.00 = 480.00 becomes 240.00, or 60.00 a piece.
    enter({"50"});
    const auto press = [&](std::string_view step) {
        till.wait(1);
        till.click(step);
        return lines().at(0);
    };
    EXPECT_EQ(press("+"), "5 Blusa $360.00") << "what comes after the discount pays in full";
    EXPECT_EQ(press("−"), "4 Blusa $240.00") << "and is the first to go";
    EXPECT_EQ(press("−"), "3 Blusa $180.00");
    // Now three pieces cost 60.00 and one 120.00. Undo has to bring back that split too, or "−"
    // would not leave 180.00.
    press("+");
    till.click("Quitar (se puede deshacer)");
    till.press(Key('Z'), {.ctrl = true});
    EXPECT_EQ(press("−"), "3 Blusa $180.00");
    EXPECT_EQ(press("−"), "2 Blusa $120.00");

    press("+");
    till.press(Key::f9);
    till.click("Todo el ticket");
    till.click("1. Blusa ($360.00)");
    enter({"50"});
    // 50% on 3 × 120.00 is 180.00, so one piece less takes off 60.00 and not 120.00.
    EXPECT_EQ(press("−"), "2 Blusa $120.00") << "a new discount is on all of them";
}

TEST_F(SaleScreen, TheListScrollsToThePieceJustAdded)
{
    for (int price = 1; price <= 20; ++price)
        enter({std::to_string(price)});
    EXPECT_TRUE(till.find("$20.00 c/u")->visible);
    // The same price joins the first line and not the end of the list, so the list has to scroll
    // back up.
    enter({"1"});
    EXPECT_TRUE(till.find("$1.00 c/u")->visible);
}

TEST_F(SaleScreen, APhoneGivesTheSaleItsCustomer)
{
    enter({"614-555-0142"});
    EXPECT_EQ(status(), "Venta para Marta Ríos.");

    enter({"5555550100"});
    till.push_key(Key::enter, {}, true);
    till.picture();
    ASSERT_TRUE(till.shows("¿Es un teléfono?"));
    // Neither Enter alone nor a blank name registers anybody, and the space after the name is
    // dropped.
    enter({"", "  ", "Lupe Soto "});
    EXPECT_EQ(status(), "Lupe Soto quedó registrado. Venta para Lupe Soto.");

    till.click("Quitar");
    // The number is known by now, so no name is asked for. The Enter after it meets an empty
    // ticket and opens nothing.
    enter({"5555550100", ""});
    EXPECT_EQ(status(), "Venta para Lupe Soto.");
    EXPECT_FALSE(app.modal.is_open());
}

TEST_F(SaleScreen, TheTicketComesBackAfterARestartUnlessItWasSold)
{
    // Only the state in memory is lost; the database, with the draft in it, stays as it was.
    const auto restart = [&] {
        app.sale = {};
        recover_draft(app);
        log_in(ana);
    };
    enter({"3*blusa"});
    restart();
    EXPECT_EQ(status(), "Se recuperó el ticket en curso (3 piezas, $360.00).");
    enter({"", ""});
    restart();
    EXPECT_EQ(sales().size(), 1u);
    EXPECT_EQ(lines(), Texts{});
}

TEST_F(SaleScreen, ATicketThatCouldNotBeReadAtTheStartIsReadAgain)
{
    for (const bool mends_itself : {true, false}) {
        app.sale = {};
        enter({"3*blusa"});
        const std::string draft = load_draft(app.db).value();
        // The byte 0xff never occurs in valid UTF-8, so the draft can no longer be read as text.
        ASSERT_TRUE(app.db.run("UPDATE draft SET data=CAST(?1 AS TEXT)", Blob{std::byte{0xff}}));
        app.sale = {};
        recover_draft(app);
        log_in(ana);
        // In the first round the good draft is back before the next piece is entered, so the
        // ticket returns and the Pantalón becomes its second line. In the other round the Pantalón
        // is alone.
        EXPECT_TRUE(!mends_itself || save_draft(app.db, draft));
        enter({"pantalon"});
        EXPECT_EQ(status(), mends_itself
                                ? "Se recuperó el ticket en curso (3 piezas, $360.00)."
                                : "No se pudo leer el ticket que había quedado en curso. Este empieza de nuevo.");
        EXPECT_EQ(app.sale.cart.items.size(), mends_itself ? 2u : 1u);
        EXPECT_EQ(load_draft(app.db), format_draft(app.sale.cart));
    }
}

TEST_F(SaleScreen, AFreePriceSoldOftenGetsATile)
{
    enter({"19*85", "", "", ""});
    EXPECT_FALSE(till.shows("Provisional $85"));
    // This is the twentieth free-price piece sold, after 19 at 85.00, and the tile for 85.00 shows
    // only after it.
    enter({"30", "", "", ""});
    till.click("Provisional $85");
    EXPECT_EQ(lines(), Texts{"1 Prenda $85.00"});
}

TEST_F(SaleScreen, TheCalculatorHandsOverAPrice)
{
    till.click("Calculadora");
    enter({"25/2"});
    till.click("Usar en precio libre");
    till.press(Key::enter);
    EXPECT_EQ(lines(), Texts{"1 Prenda $12.50"});
}

TEST(SaleScenes, ComeToRest)
{
    // Names and values match those that stage_sale_scenes asks for; a scene added there is covered
    // only if it gets a row here.
    expect_scenes_to_rest({{"TENDORA_PROVISIONAL"},
                           {"TENDORA_CAMBIO"},
                           {"TENDORA_WHATSAPP"},
                           {"TENDORA_PANTALLA", "descuento"},
                           {"TENDORA_PANTALLA", "telefono"},
                           {"TENDORA_PANTALLA", "pago"}});
}

} // namespace
} // namespace tendora
