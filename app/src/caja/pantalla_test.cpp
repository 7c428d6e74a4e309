/*
 * Plays the cash screen on a simulated till and checks the texts that appear on it. Each test
 * starts with shift 1 open, holding $500.00, and rosa acting as an administrator; ana has no such
 * rights. Some steps go straight to the database or swap app.user, and the next picture or click
 * brings the change onto the screen.
 */
#include "caja/pantalla_test.h"

namespace tendora {
namespace {

class CashDeskTest : public CashScreenTest {
protected:
    CashDeskTest()
    {
        app.settings.open_drawer = false;
        // Amounts are in cents, with the separator before the last two digits: 500'00 is $500.00.
        // The sums expected below start from it.
        begin_shift(500'00);
        till.picture();
    }

    Id withdraw(Cents amount, std::string_view reason)
    {
        // The withdrawal skips the screen, and value() needs it to succeed for the test to go on.
        return withdraw_cash(app.db, rosa, app.shift->id, amount, reason, {}).value();
    }

    /// The place of a text on the screen, from top to bottom.
    float height_of(std::string_view text)
    {
        const Drawn* drawn = till.find(text);
        EXPECT_TRUE(drawn) << text << " is missing in\n" << till.everything();
        // A missing text has already failed the test above; the 0 only keeps the comparison from
        // reading a null pointer.
        return drawn ? drawn->rect.min.y : 0;
    }
};

TEST_F(CashDeskTest, AmountsShowForHalfAMinute)
{
    withdraw(250'00, "Proveedor");
    till.picture();
    EXPECT_TRUE(till.shows("Total retirado: $ •••"));
    EXPECT_TRUE(till.shows("− $ •••"));
    till.click("Mostrar cantidades (30 segundos)");
    EXPECT_TRUE(till.shows("Total retirado: $250.00"));
    EXPECT_TRUE(till.shows("− $250.00"));
    // The till has to ask for another picture by itself within the 30 seconds, since nobody may
    // touch it in the meantime.
    EXPECT_LE(till.context().seconds_to_next_picture(), 30) << "they must hide without any input";
    till.wait(29);
    EXPECT_TRUE(till.shows("− $250.00"));
    // Together with the 29 seconds before, this makes 30.1, just past the limit.
    till.wait(1.1);
    // Looks for the amount inside longer texts as well, so neither the total nor the row may still
    // show it.
    EXPECT_FALSE(till.shows_part("$250.00"));

    // With a deposit besides the withdrawal, the line names both sums instead of "Total retirado".
    ASSERT_TRUE(deposit_cash(app.db, rosa, app.shift->id, 100'00, "Cambio", {}));
    till.click("Mostrar cantidades (30 segundos)");
    EXPECT_TRUE(till.shows("Retirado: $250.00 · Ingresado: $100.00"));
    till.click("Esconder cantidades");
    EXPECT_TRUE(till.shows("Retirado: $ ••• · Ingresado: $ •••"));
}

TEST_F(CashDeskTest, AnAdministratorTakesAWithdrawalBack)
{
    withdraw(20'00, "Bolsas");
    withdraw(30'00, "Cinta");
    app.user = ana;
    till.picture();
    EXPECT_FALSE(till.shows("Borrar"));
    app.user = rosa;
    till.picture();
    EXPECT_LT(height_of("Bolsas"), height_of("Cinta")) << "oldest first";

    // The first click turns the button of "Bolsas" into the question. The "Borrar" of "Cinta" is
    // then the first one left, so the same index 0 reaches the other row.
    till.click("Borrar", 0);
    till.click("Borrar", 0); // the question moves to the other row
    // More than 20 below "Bolsas" means that the question stands in the row of "Cinta".
    EXPECT_GT(height_of("Sí, borrar"), height_of("Bolsas") + 20);
    till.click("No");
    EXPECT_FALSE(till.shows("Sí, borrar"));
    // The first click of the pair opens the question, and the second lands on "Sí, borrar". It
    // must not count as a yes, so "Cinta" has to be there still.
    till.double_click(till.find("Borrar", 1)->rect.min + Vec{4, 10}); // where "Sí, borrar" appears
    EXPECT_TRUE(till.shows("Cinta"));
    till.click("Sí, borrar");
    EXPECT_EQ(status(), "Movimiento borrado; el efectivo esperado se ajustó.");
    EXPECT_TRUE(till.shows("Bolsas"));
    EXPECT_FALSE(till.shows("Cinta"));
}

TEST_F(CashDeskTest, EveryMovementSaysWhatItWas)
{
    ASSERT_TRUE(app.db.run("INSERT INTO customers(id,name,created_at) VALUES(4,'Begoña','2026-01-01 10:00:00')"));
    // All three movements get the same time, $99.00, customer 4 and reference 15, so the texts
    // differ only by kind, method and note.
    const auto move = [&](std::string_view kind, std::string_view method, std::string_view note) {
        ASSERT_TRUE(
            app.db.run("INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount,customer_id,ref_id,"
                       "note) VALUES(1,1,'2026-12-26 14:05:10',?1,?2,9900,4,15,?3)",
                       kind, method, note));
    };
    // The expected text of a sale leaves its note out, while the cancellation below shows its own.
    move("venta", "tarjeta", "no se muestra");
    move("cancelacion", "transferencia", "Talla");
    move("apartado", "efectivo", "Anticipo");
    // Without a customer the cancellation must leave the name out, with no empty place between the
    // dots.
    ASSERT_TRUE(app.db.run("UPDATE movements SET customer_id=NULL WHERE kind='cancelacion'"));
    till.click("Ver información");
    EXPECT_TRUE(till.shows("14:05"));
    EXPECT_TRUE(till.shows("Venta de contado · Begoña · ticket 15")) << till.everything();
    EXPECT_TRUE(till.shows("Cancelación de venta · ticket 15 · Talla"));
    EXPECT_TRUE(till.shows("Abono a apartado · Begoña"));
    EXPECT_TRUE(till.shows("−$99.00"));
    // The times are equal, so the order has to follow the insertion: the "apartado" came last and
    // stands above the sale.
    EXPECT_LT(height_of("Abono a apartado · Begoña"), height_of("Venta de contado · Begoña · ticket 15"))
        << "newest first";
}

TEST_F(CashDeskTest, AdministratorsLookAtFormerCuts)
{
    EXPECT_TRUE(till.shows("Todavía no hay cortes."));
    withdraw(20'00, "Bolsas");
    // $500.00 less the $20.00 withdrawn makes $480.00 expected; $400.00 counted leaves $80.00
    // missing.
    ASSERT_TRUE(close_shift(app.db, ana, everybodys_pin, {.shift_id = 1, .counted = 400'00}));
    begin_shift(100'00);
    till.picture();
    EXPECT_TRUE(till.shows("Faltante: $80.00"));
    till.click("Ver");
    EXPECT_TRUE(till.shows_part("Corte del turno 1 · cerró Ana · ")) << till.everything();
    EXPECT_TRUE(till.shows("Contado $400.00 · Debía haber $480.00 · Tarjeta $0.00 · Transferencia $0.00"));
    EXPECT_TRUE(till.shows("Retiro de efectivo · Bolsas"));
    EXPECT_TRUE(till.shows(std::string(static_cast<std::size_t>(app.settings.paper_chars), '-'))) << "as on paper";
    // A new shift is open by now, yet the chosen past cut takes its place in the main column.
    EXPECT_FALSE(till.shows("Hacer corte"));

    app.user = ana; // the choice stays, but is not for her
    till.picture();
    EXPECT_TRUE(till.shows("Hacer corte"));
    EXPECT_FALSE(till.shows("Cortes anteriores"));
    EXPECT_FALSE(till.shows("Resumen del día (todos los turnos)"));

    app.user = rosa;
    till.picture();
    till.click("Cerrar");
    EXPECT_TRUE(till.shows("Hacer corte"));
}

TEST_F(CashDeskTest, StaysForTheNextShift)
{
    // The 80'00 left as "fondo" comes back at the end of the test as the proposed opening money,
    // "80".
    ASSERT_TRUE(close_shift(app.db, rosa, everybodys_pin, {.shift_id = 1, .counted = 500'00, .fondo = 80'00}));
    app.settings.open_drawer = true;
    till.picture();
    till.click("Abrir turno yo");
    EXPECT_TRUE(till.shows("Para contar el dinero inicial."));
    // The drawer notice stands in front; the form with the opening money is reached once it is
    // dismissed.
    till.press(Key::esc);
    EXPECT_EQ(till.field("Dinero inicial")->text, "80");
}

} // namespace
} // namespace tendora
