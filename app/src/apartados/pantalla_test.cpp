/*
 * Plays the layaway screen as a person at the till would, by clicking on drawn words, typing and
 * waiting, and then checks the status line, the printed papers and the stored rows. Layaways are
 * put straight into the database, and several tests also change them there behind the screen's
 * back. The next picture has to notice that, because what was typed or asked about one layaway
 * must not pass to another. The last tests cover sorting, what stays in sight in a small window,
 * and the sample scenes.
 */
#include "apartados/acciones.h"
#include "comun/fechas.h"
#include "estado/apartados.h"
#include "pruebas/almacen/clientela.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mostrador/reposo.h"
#include "servicios/enlaces.h"
#include "servicios/sesion.h"

namespace tendora {
namespace {

constexpr std::string_view delete_question =
    "¿Borrar este apartado con sus pagos y registros? Quedará en la papelera.";

// Gives each test an open shift and one customer, Marta. The layaways belong to her unless a test
// inserts its own customers.
class LayawaysScreen : public TillTest {
protected:
    LayawaysScreen()
    {
        begin_shift();
        // Receipts and drawer are both switched on, since the tests look at printed papers, drawer
        // pulses and the drawer's question.
        app.settings.print_ticket = app.settings.open_drawer = true;
    }

    // Goes past the screen, so nothing is printed or typed on the way. It needs the shift that the
    // constructor opened. Amounts are in cents with the separator at the decimal point: 550'50 is
    // 55050 cents, or $550.50.
    Id put_aside(Cents total, Cents deposit)
    {
        return create_layaway(app.db, rosa, app.shift->id, marta, garment_of(total), date_in_days(30), deposit,
                              "efectivo")
            .value();
    }

    // Reads the row afresh, so a test sees what was written and not what the screen still holds.
    Layaway stored(Id id) { return require_layaway(app.db, id).value(); }

    void choose_marta()
    {
        show(Screen::Apartados);
        till.click("Marta");
    }

    // Initialized before the constructor's body runs, so Marta is registered before the shift
    // begins.
    const Id marta = register_customer_by_phone(app.db, rosa, "Marta", "6141234567").value();
};

// After a deposit of $100.00 on $550.50 there remain $450.50. One cent more, 450.51, has to be
// refused, and the exact remainder settles it.
TEST_F(LayawaysScreen, FromDepositToDelivery)
{
    const Id id = put_aside(550'50, 100'00);
    // Ana is no administrator: she may take payments and hand over the garments, but cancelling
    // and deleting are not offered to her.
    app.user = ana;
    choose_marta();
    EXPECT_FALSE(till.shows("Cancelar apartado") || till.shows("Borrar apartado"));
    EXPECT_TRUE(till.shows("Cancelar el apartado necesita autorización de administración."));
    till.fill("Abono", "450.51");
    EXPECT_TRUE(till.shows("El abono es mayor a lo que resta."));
    EXPECT_FALSE(till.enabled("Abonar"));

    till.click("Todo lo que resta");
    till.click("Abonar");
    EXPECT_TRUE(till.shows("Resta: $0.00") && till.shows("Abono de $450.50 (Efectivo)"));
    EXPECT_TRUE(printer.printed("ABONO A APARTADO") && printer.printed("Lugar: Zona 2 (J-Q)"));
    EXPECT_EQ(app.layaways.layaway_payment_text, "");
    till.press(Key::enter);

    till.click("Entregar prendas");
    EXPECT_EQ(status(), "Apartado entregado. Las prendas estaban en Zona 2 (J-Q).");
    EXPECT_TRUE(printer.printed("ENTREGA DE APARTADO") && printer.printed("TOTAL PAGADO"));
    // Counted after both the payment and the delivery: together they open the drawer once.
    EXPECT_EQ(printer.pulses, 1);
    EXPECT_EQ(stored(id).status, "liquidado");
    // The delivered layaway was Marta's only one, and its new status no longer fits the filter in
    // use, so the list is empty.
    EXPECT_TRUE(till.shows("No hay apartados con este filtro."));
}

TEST_F(LayawaysScreen, CancelledWithARefundThenDeleted)
{
    put_aside(300'00, 100'00);
    choose_marta();
    till.click("Cancelar apartado");
    // Giving the money back is a choice of its own, made before confirming; the cancellation by an
    // employee further down goes without it.
    till.click("Devolver $100.00 en efectivo al cliente");
    till.click("Sí, cancelar");
    EXPECT_EQ(status(), "Apartado cancelado.");
    EXPECT_EQ(app.drawer_confirm, "Para devolver $100.00 al cliente.");
    till.press(Key::esc);

    // A cancelled layaway leaves the list of active ones, so the filter has to change before it
    // can be deleted.
    till.click("Cancelados");
    EXPECT_TRUE(till.shows("Devolución"));
    EXPECT_FALSE(till.shows("Registrar abono"));
    till.click("Borrar apartado");
    till.click("Sí, borrar");
    EXPECT_EQ(status(), "Apartado A-1 borrado.");
    // The read itself succeeds and finds no row; value() would fail on a read error.
    EXPECT_FALSE(get_layaway(app.db, 1).value());
}

TEST_F(LayawaysScreen, AnEmployeeCancelsWithAnApproval)
{
    const Id first = put_aside(300'00, 100'00);
    put_aside(200'00, 50'00);
    app.user = ana;
    choose_marta();
    // With two layaways the intended one is picked by its row: 300.00 less the deposit of 100.00
    // leaves 200.00.
    till.click("A-1 · resta $200.00");
    till.click("Pedir autorización");
    till.type(everybodys_pin);
    till.press(Key::enter);
    till.click("Cancelar apartado");
    till.click("Sí, cancelar");
    EXPECT_EQ(status(), "Apartado cancelado.");
    EXPECT_EQ(stored(first).status, "cancelado");
}

// Both questions are opened on the second layaway, then the first comes into view in four
// different ways. None of them may leave a question standing, or a yes would hit the wrong
// layaway.
TEST_F(LayawaysScreen, AQuestionNeverPassesToAnotherLayaway)
{
    const Id first = put_aside(300'00, 0);
    const Id second = put_aside(200'00, 0);
    const std::function<void()> ways_to_the_first[]{
        [&] { till.click("A-1 · resta $300.00"); },
        [&] { till.click("Marta"); },
        [&] { open_layaway(app, std::nullopt, first); },
        [&] { EXPECT_TRUE(delete_layaway(app.db, rosa, second)); },
    };
    for (const auto& go : ways_to_the_first) {
        open_layaway(app, marta, second, LayawayFilter::Active);
        till.picture();
        till.click("Cancelar apartado");
        till.click("Borrar apartado");
        EXPECT_TRUE(till.shows(delete_question));
        go();
        till.picture();
        EXPECT_TRUE(till.shows("Apartado A-1"));
        EXPECT_FALSE(till.shows(delete_question) || till.shows("Sí, cancelar"));
    }
}

// Each round types 50 for a new layaway and then takes that layaway away, once by cancelling and
// once by deleting. A-1 moves into its place, and the button must be disabled because the amount
// went with its layaway.
TEST_F(LayawaysScreen, ATypedPaymentDoesNotPassToTheLayawayThatTakesItsPlace)
{
    put_aside(300'00, 0);
    const std::pair<std::function<void(Id)>, std::string_view> ways_to_go[]{
        {[&](Id id) { EXPECT_TRUE(cancel_layaway(app.db, rosa, app.shift->id, id, false)); },
         "Ese apartado ya no está activo."},
        {[&](Id id) { EXPECT_TRUE(delete_layaway(app.db, rosa, id)); }, "No se encontró el apartado."},
    };
    for (const auto& [go, sentence] : ways_to_go) {
        const Id id = put_aside(200'00, 0);
        // Clears the sentence of the round before, since a status line in use holds back the new
        // one.
        app.status.reset();
        open_layaway(app, marta, id, LayawayFilter::Active);
        till.picture();
        till.fill("Abono", "50");
        go(id);
        till.picture();
        EXPECT_TRUE(till.shows("A-1 · Marta"));
        EXPECT_FALSE(till.enabled("Abonar"));
        EXPECT_EQ(status(), sentence);
    }
}

// The explanation does not overwrite a message still being shown. It waits, and appears once that
// message has run out within the seven seconds.
TEST_F(LayawaysScreen, WhyAPaymentIsGoneIsSaidWhenTheStatusLineIsFree)
{
    const Id id = put_aside(200'00, 0);
    open_layaway(app, marta, id, LayawayFilter::Active);
    till.picture();
    till.fill("Abono", "50");
    set_status(app, "Listo.");
    ASSERT_TRUE(cancel_layaway(app.db, rosa, app.shift->id, id, false));
    till.picture();
    EXPECT_EQ(status(), "Listo.");
    till.wait(7);
    till.picture();
    EXPECT_EQ(status(), "Ese apartado ya no está activo.");
}

// Deleting the newest layaway frees its number, and the next one receives it. The id alone
// therefore can't tell whether the screen still shows the same layaway; the creation time has to
// differ as well.
TEST_F(LayawaysScreen, ANumberGivenOutAgainTakesNothingOver)
{
    const Id id = put_aside(300'00, 0);
    choose_marta();
    till.fill("Abono", "50");
    till.click("Cancelar apartado");
    till.click("Borrar apartado");
    // The exchange happens while another screen is shown, so no picture of the layaways falls
    // between the deletion and the new row.
    show(Screen::Cobrar);
    ASSERT_TRUE(delete_layaway(app.db, rosa, id));
    ASSERT_EQ(put_aside(200'00, 0), id);
    ASSERT_TRUE(app.db.run("UPDATE layaways SET created_at='2031-01-01 10:00:00'")); // not in the same second
    show(Screen::Apartados);
    EXPECT_TRUE(till.shows("A-1 · Marta"));
    EXPECT_FALSE(till.shows("Sí, cancelar") || till.shows(delete_question) || till.enabled("Abonar"));
    EXPECT_EQ(status(), "No se encontró el apartado.");
}

// Calls the payment with an outdated copy that still says active. The stored status decides, so
// there is no receipt.
TEST_F(LayawaysScreen, APaymentOnOneThatIsGoneGetsItsSentence)
{
    const Layaway shown = stored(put_aside(300'00, 0));
    ASSERT_TRUE(cancel_layaway(app.db, rosa, app.shift->id, shown.id, false));
    take_layaway_payment(app, shown, 50'00);
    EXPECT_EQ(status(), "Ese apartado ya no está activo.");
    EXPECT_TRUE(printer.papers.empty());
}

TEST_F(LayawaysScreen, APaymentThatCannotBeReadBackStillGetsItsReceipt)
{
    const Id id = put_aside(300'00, 100'00);
    choose_marta();
    // The payment's own movement sets off this trigger, which writes a byte that is not valid
    // UTF-8 into the due date. The payment is stored, but reading the layaway afterwards fails.
    ASSERT_TRUE(app.db.run("CREATE TEMP TRIGGER damage AFTER INSERT ON movements"
                           " BEGIN UPDATE layaways SET due_date=CAST(x'ff' AS TEXT); END"));
    till.fill("Abono", "50");
    till.click("Abonar");
    ASSERT_FALSE(get_layaway(app.db, id));
    // Worked out without the failed read: 300.00 less 100.00 less 50.00.
    EXPECT_TRUE(till.shows("Resta: $150.00"));
    EXPECT_TRUE(printer.printed("$150.00"));
    EXPECT_EQ(app.layaways.layaway_payment_text, "");
}

// Ángela's two active layaways count as one row: total 250, remaining 90 + 140 = 230, due on the
// earlier date. Rita's cancelled one sorts lowest by what remains, although its total is the
// highest.
TEST_F(LayawaysScreen, ACustomersLayawaysAreOneRowAndEachHeadingSorts)
{
    ASSERT_TRUE(app.db.run_batch(R"(
        INSERT INTO customers(id,name,created_at) VALUES(11,'Rita',''),(12,'Ángela',''),(13,'beto','');
        INSERT INTO layaways(customer_id,user_id,created_at,due_date,total,status,imported_paid) VALUES
            (12,1,'','2999-03-01',100,'activo',10), (13,1,'','2999-04-01',200,'activo',10),
            (12,1,'','2000-01-01',150,'activo',10), (11,1,'','2999-05-01',500,'cancelado',10);
    )"));
    show(Screen::Apartados);
    till.click("Todos");
    const std::pair<const char*, Texts> orders[]{
        {"Apart.", {"Rita", "beto", "Ángela"}}, {"Lugar", {"Ángela", "beto", "Rita"}},
        {"Total", {"beto", "Ángela", "Rita"}},  {"Resta", {"Rita", "beto", "Ángela"}},
        {"Vence", {"Ángela", "beto", "Rita"}},  {"Estado", {"beto", "Rita", "Ángela"}},
        {"Cliente", {"Ángela", "beto", "Rita"}}};
    for (const auto& [heading, names] : orders) {
        till.click("Todos"); // whose order decides where rows are equal
        till.click(heading);
        // This starting order equals none of the expected ones, so the comparison can't succeed
        // without the sort by height on the screen.
        Texts listed{"Rita", "Ángela", "beto"};
        std::ranges::sort(listed, {}, [&](const std::string& name) { return till.find(name)->rect.min.y; });
        EXPECT_EQ(listed, names) << heading;
    }
}

// The tenth of 24 rows lies far down a low window. Text scrolled out of sight can still be found,
// hence the check of visible.
TEST_F(LayawaysScreen, OneOfManyIsInSightWithItsDetail)
{
    for (int i = 0; i < 24; ++i)
        put_aside(300'00, 100'00);
    till.context().set_screen({1100, 680});
    open_layaway(app, marta, 10);
    till.picture();
    for (const std::string_view text : {"A-10 · resta $200.00", "Apartado A-10", "Abonar"}) {
        const Drawn* shown = till.find(text);
        EXPECT_TRUE(shown && shown->visible) << text;
    }
}

TEST_F(LayawaysScreen, WhatOneCameForStaysInSightWhileTheRecordScrolls)
{
    put_aside(300'00, 100'00);
    till.context().set_screen({1366, 695});
    choose_marta();
    // A copy, because the position is compared again after later pictures.
    const Drawn button = *till.find("Abonar");
    EXPECT_TRUE(button.visible && till.find("Cancelar apartado")->visible);
    till.wheel(till.find("Apartado A-1")->rect.center(), -100);
    EXPECT_FALSE(till.find("Apartado A-1")->visible);
    EXPECT_EQ(till.find("Abonar")->rect.min.y, button.rect.min.y);

    till.click("Todo lo que resta");
    till.click("Abonar");
    till.press(Key::enter);
    EXPECT_TRUE(till.find("Entregar prendas")->visible);
    till.click("Cancelar apartado");
    const Drawn* confirm = till.find("Sí, cancelar");
    // The lower edge of the visible part equals that of the whole button, so nothing is cut off
    // below.
    EXPECT_EQ(confirm->seen.max.y, confirm->rect.max.y);
}

TEST(LayawayScenes, ComeToRest)
{
    expect_scenes_to_rest({{"TENDORA_PANTALLA", "apartados"}});
}

} // namespace
} // namespace tendora
