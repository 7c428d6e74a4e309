/*
 * Drives the customers screen the way a clerk would, with clicks and typing on a simulated till,
 * and then checks both the texts on screen and the records in the database. The fixture stores one
 * customer, begins a shift and shows the screen before each test. Some tests also write straight
 * to the database, to see how an open profile copes with data that changed beneath it. After such
 * a write the helpers draw a new picture, so that the next click meets the current state.
 */
#include "comun/fechas.h"
#include "db/clientes/creditos.h"
#include "db/monedero/monedero.h"
#include "estado/clientes.h"
#include "estado/tickets.h"
#include "pruebas/almacen/clientela.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mostrador/reposo.h"
#include "servicios/enlaces.h"

namespace tendora {
namespace {

class CustomersScreen : public TillTest {
protected:
    CustomersScreen()
    {
        begin_shift();
        show(Screen::Clientes);
    }

    // Makes the customer owe the amount by selling one garment of that price on credit. It needs
    // an open shift, because the sale is booked on it.
    Id owe(Id customer, Cents amount)
    {
        const Id ticket = register_credit_sale(app.db, rosa, app.shift->id, garment_of(amount), {customer}).value();
        till.picture();
        return ticket;
    }

    // Adds a second customer with Marta's phone, written with dashes. A normal save refuses a
    // phone that is taken, as the first test shows, so the duplicate has to come in another way.
    Id add_twin()
    {
        EXPECT_TRUE(insert_demo_customer(app.db, "Marta R.", "614-123-4567"));
        const Id id = app.db.last_insert_id();
        till.picture();
        return id;
    }

    Customer stored(Id id) { return require_customer(app.db, id).value(); }

    // Member initialisers run before the constructor's body, so Marta is stored before the screen
    // is first shown. Her limit is 1,500.50 in cents, which lets a test notice if saving the form
    // drops the 50 cents.
    const Id marta =
        save_customer(app.db, rosa, {.name = "Marta", .phone = "6141234567", .credit_limit = 1'500'50}).value();
};

TEST_F(CustomersScreen, ANewCustomerIsSavedOnceEverythingIsRight)
{
    till.click("Marta");
    till.click_field("Buscar");
    till.click("+ Nuevo cliente");
    // No field is chosen here. The text reaches the name only because a new form asks for the
    // focus, taking it from the search field that was clicked before.
    till.type("juan peña");
    till.fill("Teléfono", "6141234567");
    till.fill("Límite de crédito", ".");
    till.click("Guardar");
    EXPECT_TRUE(till.shows("Límite no válido."));
    till.fill("Límite de crédito", "800");
    till.click("Guardar");
    EXPECT_TRUE(till.shows_part("Ese teléfono ya es de Marta."));
    // This text belongs to the part drawn for saved customers, so its absence shows that the
    // refused attempts stored nobody.
    EXPECT_FALSE(till.shows("Sin apartados"));

    till.fill("Teléfono", "6140000001");
    till.click("Guardar");
    EXPECT_EQ(status(), "Cliente guardado.");
    EXPECT_TRUE(till.selected("Juan Peña") && till.shows("Sin apartados"));
    // A second save has to update the same record: the count stays at two, Marta and Juan.
    till.click("Guardar");
    EXPECT_EQ(list_customers(app.db, "", 9, false)->size(), 2u);
    EXPECT_EQ(stored(marta + 1).credit_limit, 800'00);
    till.click("Cerrar");
    EXPECT_FALSE(till.shows("Perfil del cliente"));
}

TEST_F(CustomersScreen, AnEmployeeEditsTheDetailsAndNothingElse)
{
    log_in(ana);
    open_customer_profile(app, marta);
    till.picture();
    EXPECT_FALSE(till.field("Límite de crédito")->enabled);
    till.fill("Dirección", "Juárez 12");
    till.click("Guardar");
    EXPECT_EQ(stored(marta).address, "Juárez 12");
    EXPECT_EQ(stored(marta).credit_limit, 1'500'50);
    // With a twin in the store an administrator would see the card for the same phone, so its
    // absence here is due to the employee's role.
    add_twin();
    EXPECT_FALSE(till.shows("Borrar") || till.shows("Mismo teléfono") || till.shows("Corregir monedero"));
}

TEST_F(CustomersScreen, TheFormFollowsTheStoreExceptWhereSomethingWasTyped)
{
    till.click("Marta");
    till.fill("Notas", "Talla M");
    // The record changes while the form is open. The phone, address and limit must then come from
    // the store, while the typed note wins over "Otra nota".
    ASSERT_TRUE(save_customer(app.db, rosa, {marta, "Marta", "6149999999", "Juárez 12", "Otra nota", 900'00}));
    till.click("Guardar");
    EXPECT_EQ(stored(marta), (Customer{marta, "Marta", "6149999999", "Juárez 12", "Talla M", 900'00}));
}

TEST_F(CustomersScreen, ADuplicateIsMergedAndTheOneWhoOwesDeleted)
{
    // The debt is the twin's at first. Once merged it has to be Marta's, which is why the later
    // questions name $150.00 for her.
    owe(add_twin(), 150'00);
    till.click("Marta");
    till.click("Unir aquí");
    EXPECT_TRUE(till.shows("¿Unir Marta R. con Marta? Sus compras, créditos, apartados y monedero pasan a Marta, y "
                           "Marta R. se da de baja. No se puede deshacer."));
    till.click("Unir clientes");
    EXPECT_EQ(status(), "Marta R. quedó unido a Marta.");
    EXPECT_FALSE(till.shows("Mismo teléfono"));

    till.click("Borrar");
    // Changes the user while the question stays open. This is how an employee, who gets no delete
    // button, can still come to face it.
    app.user = ana;
    till.picture();
    EXPECT_TRUE(till.shows("No se puede borrar: tiene saldo de $150.00."));
    till.click("Entendido");
    app.user = rosa;
    till.picture();
    till.click("Borrar");
    EXPECT_TRUE(till.shows_part("Este cliente tiene saldo de $150.00."));
    till.click("Sí, borrar");
    EXPECT_EQ(status(), "Cliente borrado.");
    EXPECT_TRUE(till.shows("No hay clientes todavía."));
}

TEST_F(CustomersScreen, OneWhoIsGoneIsNeitherMergedIntoNorDeletedAgain)
{
    const Id twin = add_twin();
    till.click("Marta");
    ASSERT_TRUE(delete_customer(app.db, rosa, marta));
    till.picture();
    for (const auto& [ask, confirm] : {std::pair{"Unir aquí", "Unir clientes"}, {"Borrar", "Sí, borrar"}}) {
        // Without this the second round could pass on the message left by the first.
        app.status.reset();
        till.click(ask);
        till.click(confirm);
        EXPECT_EQ(status(), "No se encontró el cliente.");
    }
    // The failed merge must not have deactivated the twin.
    EXPECT_TRUE(is_customer_active(app.db, twin).value());
}

TEST_F(CustomersScreen, ListsAreSortedAndCountedBeforeTheyAreCut)
{
    // With 600 customers called Ada and one Marta there are 601. By name Marta comes after them
    // all and falls outside the 500 shown.
    ASSERT_TRUE(
        app.db.run("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<600)"
                   " INSERT INTO customers(name,created_at,imported_balance) SELECT 'Ada '||i,'',100 FROM n"));
    for (int i = 0; i < 51; ++i)
        owe(marta, 10'00);
    EXPECT_TRUE(till.shows("Se ven 500 de 601"));
    EXPECT_FALSE(till.find("Marta"));
    // The second click puts the largest debt first: Marta's 51 sales of $10.00 make $510.00
    // against $1.00 for each Ada. She can appear only if sorting happens before the cut.
    till.click("Debe");
    till.click("Debe");
    till.click("Marta");
    EXPECT_TRUE(till.find("Compras (51)") && till.find("Se ven 50 de 51"));
    till.fill("Buscar", "marta");
    EXPECT_FALSE(till.find("Se ven 500 de 601"));
}

TEST_F(CustomersScreen, ALargeDebtLeavesRoomForItsButton)
{
    // The balance is in cents, so 123456789 is shown as $1,234,567.89.
    ASSERT_TRUE(app.db.run("UPDATE customers SET imported_balance=123456789 WHERE id=?1", marta));
    till.context().set_screen({1100, 680});
    till.click("Marta");
    const Drawn* debt = till.find("$1,234,567.89", 1); // behind the list's
    const Drawn* button = till.find("Ir a abonar");
    ASSERT_TRUE(debt && button) << till.everything();
    // The amount must end before the button begins, even on this small screen.
    EXPECT_LE(debt->rect.max.x, button->rect.min.x);
}

TEST_F(CustomersScreen, AWalletCorrectionNeedsItsReason)
{
    ASSERT_TRUE(adjust_wallet(app.db, rosa, marta, 80'00, "Regalo"));
    till.click("Marta");
    // The amount is typed without a sign, and this choice makes it a deduction: 80.00 less 50.00
    // leaves 30.00.
    till.click("Quitar");
    till.fill("Corrección", "50");
    EXPECT_FALSE(till.enabled("Guardar corrección"));
    till.fill("Motivo", "Se contó doble");
    till.click("Guardar corrección");
    EXPECT_EQ(get_wallet_balance(app.db, marta), 30'00);
    EXPECT_TRUE(till.shows_part("Ajuste: Se contó doble"));
    EXPECT_FALSE(till.enabled("Guardar corrección"));
}

TEST_F(CustomersScreen, ItsLinksLeadToTheRecord)
{
    owe(marta, 100'00);
    // Two sales exist, so the link has to pick the right ticket and not merely the only one.
    const Id ticket = owe(marta, 50'00);
    ASSERT_TRUE(
        create_layaway(app.db, rosa, app.shift->id, marta, garment_of(300'00), date_in_days(9), 0, "efectivo"));
    // Each link leaves the profile, so it is opened and drawn again before the next one is
    // followed.
    const auto follow = [&](std::string_view link) {
        open_customer_profile(app, marta);
        till.picture();
        till.click(link);
    };
    follow("Ir a abonar");
    EXPECT_TRUE(till.shows("Tel. 6141234567") && till.shows("Registrar abono"));
    follow("A-1");
    EXPECT_TRUE(till.shows("Apartado A-1") && till.selected("Todos"));
    follow(std::to_string(ticket));
    EXPECT_EQ(app.screen, Screen::Tickets);
    EXPECT_EQ(app.tickets.selected_sale, ticket);
}

TEST(CustomerScenes, ComeToRest)
{
    expect_scenes_to_rest({{"TENDORA_PANTALLA", "clientes"}, {"TENDORA_PANTALLA", "perfil"}});
}

} // namespace
} // namespace tendora
