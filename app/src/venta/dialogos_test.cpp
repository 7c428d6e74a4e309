/*
 * Plays sales at a simulated till and checks what the credit, layaway and discount windows let
 * through. Keys, clicks and typed text go in through the fixture of pantalla_test.h; the tests
 * then compare what the screen shows, what the database holds and what the printer got. Within a
 * test the steps build on each other, since the ticket stays in app.sale from one window to the
 * next.
 */
#include "comun/fechas.h"
#include "db/apartados/apartados.h"
#include "db/clientes/creditos.h"
#include "servicios/ticket_en_curso.h"
#include "venta/pantalla_test.h"

namespace tendora {
namespace {

// The click looks for this text, balance included, so it fits while Marta owes nothing.
constexpr std::string_view marta_row = "Marta Ríos   614 555 0142   saldo $0.00";

TEST_F(SaleScreen, OnlyAnAdministratorSellsBeyondTheCreditLimit)
{
    log_in(ana);
    enter({"2*pantalon"});
    till.press(Key::f10);
    EXPECT_FALSE(till.shows("+ Nuevo cliente"));
    till.type("mar");
    till.click(marta_row);
    EXPECT_TRUE(till.shows("Solo administración puede autorizarlo."));
    EXPECT_FALSE(till.enabled("Registrar crédito"));
    // Two pieces at $280.00 make $560.00; with 60 paid, the $500.00 left is within the limit. The
    // 0 that follows makes it 600, more than the total.
    till.type("60");
    EXPECT_TRUE(till.enabled("Registrar crédito"));
    enter({"0"});
    EXPECT_TRUE(till.shows("El pago inicial no puede ser mayor al total."));

    log_in(rosa);
    enter({"6145550142"});
    till.press(Key::f10);
    till.type("10");
    // With 10 paid, $550.00 is left: over the limit, so even an administrator has to tick the
    // approval first.
    EXPECT_FALSE(till.enabled("Registrar crédito"));
    till.click("Autorizo pasar el límite");
    till.click("Registrar crédito");
    EXPECT_EQ(get_customer_credit_balance(app.db, marta).value(), 550'00);
    EXPECT_TRUE(till.shows("Saldo: $550.00") && printer.printed("Pago inicial (Efectivo)"));
    EXPECT_EQ(printer.pulses, 1);
    EXPECT_EQ(lines(), Texts{});
    // The draft must go with the sale, or a restart would bring the charged pieces back.
    recover_draft(app);
    EXPECT_EQ(lines(), Texts{}) << "after a restart";
}

TEST_F(SaleScreen, ABalanceThatCannotBeReadBackIsWorkedOut)
{
    // Marta owes $120.00 from before, so $280.00 more with 50 paid comes to $350.00 on the paper.
    ASSERT_TRUE(register_credit_sale(app.db, rosa, app.shift->id, {.items = {new_cart_line(1, "Blusa", 120'00)}},
                                     {.customer_id = marta}));
    // The next sale sets the first one's total to the largest 64-bit integer, so adding up the
    // balance overflows and reading it fails.
    ASSERT_TRUE(app.db.run("CREATE TRIGGER overflow AFTER INSERT ON sales BEGIN"
                           " UPDATE sales SET total=9223372036854775807 WHERE id=1; END"));
    enter({"pantalon", "6145550142"});
    till.press(Key::f10);
    till.type("50");
    till.click("Registrar crédito");
    ASSERT_FALSE(get_customer_credit_balance(app.db, marta));
    EXPECT_TRUE(printer.printed("$350.00"));
}

TEST_F(SaleScreen, NothingIsSoldToACustomerWhoIsGone)
{
    enter({"blusa", "6145550142"});
    till.press(Key::f10);
    EXPECT_TRUE(till.enabled("Registrar crédito"));
    // She is deleted while the window is open; the next picture has to notice it.
    ASSERT_TRUE(delete_customer(app.db, rosa, marta));
    till.picture();
    EXPECT_FALSE(till.enabled("Registrar crédito"));

    till.press(Key::esc);
    // One empty Enter opens the charge and the second pays; the sale carries no customer.
    enter({"", ""});
    EXPECT_FALSE(sales().at(0).customer_id);
}

TEST_F(SaleScreen, CustomersBeyondTheListAreNotDenied)
{
    constexpr std::string_view more = "Hay más clientes: escribe más del nombre.";
    for (int i = 1; i <= 41; ++i)
        ASSERT_TRUE(insert_demo_customer(app.db, fmt::format("Ada {}", i), ""));
    enter({"999.99"});
    till.press(Key::f11);
    till.type("ada");
    EXPECT_TRUE(till.shows(more));
    // "ada 4" leaves Ada 4, 40 and 41, few enough for the list.
    till.type(" 4");
    EXPECT_FALSE(till.shows(more));
}

TEST_F(SaleScreen, ALayawayForACustomerRegisteredOnTheSpot)
{
    enter({"999.99"});
    till.press(Key::f11);
    till.type("Zoila");
    EXPECT_TRUE(till.shows("Sin clientes."));
    till.click("+ Nuevo cliente");
    till.fill("Teléfono", "6145550142");
    till.click("Guardar cliente");
    EXPECT_TRUE(till.shows_part("Ese teléfono ya es de Marta Ríos"));
    till.fill("Teléfono", "6145550177");
    till.click("Guardar cliente");

    // Less than the minimum brings a notice and no refusal: the layaway below is registered with
    // it.
    till.type("150");
    EXPECT_TRUE(till.shows("Aviso: el anticipo es menor al mínimo ($200.00)."));
    const float place = till.find("Registrar apartado")->rect.min.y;
    // At the minimum, over the total and under the minimum: messages that come and go must not
    // move the button.
    for (const std::string_view deposit : {"200", "2000", "150"}) {
        till.fill("Anticipo", deposit);
        EXPECT_EQ(till.find("Registrar apartado")->rect.min.y, place) << deposit;
    }
    till.fill("Días", "366");
    EXPECT_FALSE(till.enabled("Registrar apartado"));
    till.fill("Días", "15");
    till.click("Tarjeta");
    till.click("Registrar apartado");
    const Layaway layaway = require_layaway(app.db, 1).value();
    EXPECT_EQ(std::tuple(layaway.customer_name, layaway.paid, layaway.due_date),
              std::tuple("Zoila", 150'00, date_in_days(15)));
    EXPECT_TRUE(till.shows("Resta: $849.99") && printer.printed("Lugar: Zona 3 (R-Z)"));
    // Paid by card, so the drawer stays shut.
    EXPECT_EQ(printer.pulses, 0);
    recover_draft(app);
    EXPECT_EQ(lines(), Texts{}) << "after a restart";
}

TEST_F(SaleScreen, DiscountsOnALineAndOnTheTicket)
{
    enter({"333.35", "blusa"});
    till.press(Key::f9);
    // Percent is the default, so this takes 100% off the whole ticket.
    enter({"100"});
    till.press(Key::f9);
    till.click("Todo el ticket");
    till.click("2. Blusa ($120.00)");
    till.type("10");
    EXPECT_EQ(till.field("Porcentaje")->text, "10");
    till.click("Cantidad $");
    enter({"121"});
    EXPECT_TRUE(till.shows("El descuento no puede ser mayor a $120.00."));
    till.fill("Cantidad", "20");
    till.press(Key::enter);
    // Both discounts together are $473.35 on $453.35 of garments; the total stops at zero instead
    // of −$20.00.
    EXPECT_EQ(cart_total(app.sale.cart), (CartTotal{453'35, 20'00, 453'35, 0}));

    enter({"blusa"}); // not into the line with the discount
    till.press(Key::f9);
    till.click("Quitar descuentos");
    EXPECT_EQ(lines(), (Texts{"1 Prenda $333.35", "1 Blusa $120.00", "1 Blusa $120.00"}));
    EXPECT_EQ(app.sale.cart.discount, 0);
}

TEST_F(SaleScreen, AnEmployeesDiscountNeedsTheRightAndAboveTheLimitAPin)
{
    log_in(ana);
    enter({"333.35"});
    till.press(Key::f9);
    EXPECT_TRUE(till.shows("No tienes permiso para dar descuentos."));
    till.press(Key::esc);

    ASSERT_TRUE(set_setting(app.db, "perm_discounts", "1"));
    till.press(Key::f9);
    // 9% of $333.35 is $30.0015, rounded to $30.00 and given without a PIN.
    enter({"9%"});
    EXPECT_EQ(app.sale.cart.discount, 30'00);
    till.press(Key::f9);
    till.click("10%"); // $33.34: the half cent passes the limit
    enter({"000000"});
    EXPECT_TRUE(till.shows("El NIP de administración no es correcto."));
    EXPECT_EQ(app.sale.cart.discount, 30'00);
    enter({everybodys_pin});
    EXPECT_EQ(app.sale.cart.discount, 33'34);
    EXPECT_EQ(audited("descuento_autorizado"),
              Texts{"Descuento de $33.34 en un ticket de $333.35 · autorizó Rosa"});
}

} // namespace
} // namespace tendora
