#include "comun/fechas.h"
#include "db/clientes/creditos.h"
#include "estado/creditos.h"
#include "pruebas/almacen/clientela.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mostrador/reposo.h"
#include "servicios/comprobante.h"

namespace tendora {
namespace {

class CreditsScreen : public TillTest {
protected:
    CreditsScreen()
    {
        begin_shift();
        app.settings.print_ticket = app.settings.open_drawer = true;
        EXPECT_TRUE(register_credit_sale(app.db, rosa, app.shift->id, garment_of(1'500'50), {marta}));
        show(Screen::Creditos);
        till.click("Marta");
    }

    void import_debt(std::string_view name, Cents balance, int days_ago)
    {
        EXPECT_TRUE(
            app.db.run("INSERT INTO customers(name,created_at,imported_balance,imported_since) VALUES(?1,?3,?2,?3)",
                       name, balance, date_in_days(-days_ago)));
        till.picture();
    }

    Cents balance() { return get_customer_credit_balance(app.db, marta).value(); }
    Cents limit() { return require_customer(app.db, marta)->credit_limit; }
    bool above(std::string_view a, std::string_view b)
    {
        return till.find(a)->rect.min.y < till.find(b)->rect.min.y;
    }

    const Id marta = register_customer_by_phone(app.db, rosa, "Marta", "6141234567").value();
};

TEST_F(CreditsScreen, ADebtIsPaidOffInTwoPayments)
{
    for (const std::string_view refused : {"", "0", "2000"}) {
        till.fill("Abono", refused);
        EXPECT_FALSE(till.enabled("Abonar"));
        EXPECT_EQ(till.shows("El abono es mayor que el saldo."), refused == "2000");
    }
    till.fill("Abono", "500");
    till.click("Transferencia");
    till.click("Abonar");
    EXPECT_TRUE(till.shows("Saldo: $1,000.50") && till.shows("Marta abonó $500.00 (Transferencia)"));
    EXPECT_EQ(app.modal.get<PostSaleDialog>()->phone, "6141234567");
    for (const auto text : {"ABONO A CRÉDITO", "$1,500.50", "Abono (Transferencia)", "$1,000.50"})
        EXPECT_TRUE(printer.printed(text)) << text;
    EXPECT_EQ(printer.pulses, 0);
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("Transferencia · Rosa"));

    till.click("Liquidar todo");
    till.click("Efectivo");
    till.click("Abonar");
    till.press(Key::enter);
    EXPECT_EQ(balance(), 0);
    EXPECT_EQ(printer.pulses, 1);
    EXPECT_TRUE(till.shows("No hay clientes con saldo."));
    EXPECT_FALSE(till.shows("Registrar abono"));
}

TEST_F(CreditsScreen, WithoutAShiftNothingIsTaken)
{
    ASSERT_TRUE(app.db.run("UPDATE shifts SET closed_at=opened_at"));
    till.fill("Abono", "500");
    till.click("Abonar");
    EXPECT_TRUE(app.shift_prompt);
    EXPECT_EQ(balance(), 1'500'50);
    EXPECT_EQ(app.credits.credit_payment_text, "500");
}

TEST_F(CreditsScreen, ABalanceThatCannotBeReadBackIsWorkedOut)
{
    // The sum of its sales overflows.
    ASSERT_TRUE(register_credit_sale(app.db, rosa, app.shift->id, garment_of(100'00), {marta}));
    ASSERT_TRUE(app.db.run("CREATE TEMP TRIGGER damage AFTER INSERT ON movements"
                           " BEGIN UPDATE sales SET total=9223372036854775807; END"));
    till.fill("Abono", "500");
    till.click("Abonar");
    ASSERT_FALSE(get_customer_credit_balance(app.db, marta));
    EXPECT_TRUE(till.shows("Saldo: $1,100.50"));
    EXPECT_TRUE(printer.printed("$1,100.50"));
}

TEST_F(CreditsScreen, TheListIsSearchedSortedAndSummed)
{
    import_debt("Zoe", 200'00, 30);
    import_debt("Olga", -50'00, 5);
    EXPECT_TRUE(till.shows("Total por cobrar: $1,700.50"));
    EXPECT_TRUE(till.shows_part(" (30 d)"));
    EXPECT_TRUE(above("Zoe", "Marta"));
    till.click("Cliente");
    EXPECT_TRUE(above("Marta", "Zoe"));
    till.click("Vence");
    EXPECT_TRUE(above("Zoe", "Marta"));

    for (const auto& [search, total] : {std::pair{" zO ", "$200.00"}, {"1234", "$1,500.50"}, {"%", "$0.00"}}) {
        till.fill("Buscar", search);
        EXPECT_TRUE(till.shows(std::string("Total por cobrar: ") + total)) << search;
    }
    till.fill("Buscar", "o");
    till.click("Solo con saldo");
    EXPECT_TRUE(till.shows("Total por cobrar: $150.00"));
}

TEST_F(CreditsScreen, TotalAndOrderReachBeyondTheRowsThatAreShown)
{
    ASSERT_TRUE(
        app.db.run("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<600)"
                   " INSERT INTO customers(name,created_at,imported_balance) SELECT 'Ada '||i,'2026-01-01',100"
                   " FROM n"));
    till.picture();
    EXPECT_TRUE(till.shows("Total por cobrar: $2,100.50"));
    till.click("Solo con saldo");
    EXPECT_TRUE(till.shows("Total por cobrar: $2,100.50") && till.shows("Se ven 500 de 601"));
    EXPECT_FALSE(till.find("1,500.50") || till.selected("Marta"));
    till.click("Saldo");
    till.click("Saldo");
    EXPECT_TRUE(till.selected("Marta"));
    till.fill("Buscar", "ada");
    EXPECT_TRUE(till.shows("Total por cobrar: $600.00"));
}

TEST_F(CreditsScreen, AnInstalmentWithADecimalCommaIsRefused)
{
    till.fill("Abono", "12,50");
    till.click("Abonar");
    EXPECT_TRUE(till.shows("\"12,50\" no es una cantidad válida: los centavos van con punto."));
    EXPECT_EQ(balance(), 1'500'50);
    till.fill("Abono", "12.50");
    EXPECT_FALSE(till.shows_part("no es una cantidad válida"));
    till.click("Abonar");
    EXPECT_EQ(balance(), 1'488'00);
}

TEST_F(CreditsScreen, OnlyAnAdministratorChangesALimitAndOnlyTheOneSheOpened)
{
    import_debt("Zoe", 200'00, 3);
    till.click("Cambiar límite");
    till.fill("Nuevo límite", "2000");
    till.click("Guardar");
    EXPECT_EQ(status(), "Límite de crédito guardado.");
    EXPECT_EQ(limit(), 2'000'00);

    till.click("Cambiar límite");
    till.click("Zoe");
    EXPECT_FALSE(till.shows("Nuevo límite:"));
    till.click("Cambiar límite");
    log_in(ana);
    show(Screen::Creditos);
    EXPECT_FALSE(till.shows("Nuevo límite:") || till.shows("Cambiar límite"));
}

TEST(CreditScenes, ComeToRest)
{
    expect_scenes_to_rest({{"TENDORA_PANTALLA", "créditos"}, {"TENDORA_LIMITE"}});
}

} // namespace
} // namespace tendora
