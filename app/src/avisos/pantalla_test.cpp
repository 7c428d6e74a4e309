/*
 * Writes layaways, debts, stock and wallets into the till's database, opens the screen and checks
 * what it lists and where its links lead. The dates are counted from today, so that a row can be
 * put exactly on a limit or one day beside it. Every test begins with a shift of 3000'00 in the
 * till, and the cash limits are set around that amount.
 */
#include "avisos/resumen.h"
#include "comun/fechas.h"
#include "plataforma/navegador.h"
#include "pruebas/mostrador/mostrador.h"
#include "servicios/efectivo.h"

#include <fmt/format.h>

namespace tendora {
namespace {

class AlertsScreenTest : public TillTest {
protected:
    AlertsScreenTest() { begin_shift(3000'00); }

    Id add_customer(std::string_view name, std::string_view phone = "")
    {
        EXPECT_TRUE(insert_demo_customer(app.db, name, phone));
        // The highest id is taken for the new customer's, so nothing else may be inserted in
        // between.
        return app.db.value<Id>("SELECT MAX(id) FROM customers").value();
    }

    void add_layaway(std::string_view name, int due_in_days)
    {
        // Each layaway gets a customer of its own, so that a click on the name leads to one row.
        // The total is in cents: 45000 is $450.00.
        EXPECT_TRUE(app.db.run("INSERT INTO layaways(customer_id,user_id,created_at,due_date,total,status)"
                               " VALUES(?1,1,?2,?3,45000,'activo')",
                               add_customer(name), now_timestamp(), date_in_days(due_in_days)));
    }

    void add_debtor(std::string_view name, int days)
    {
        // The sale belongs to shift 1, the one that the constructor begins. Its date makes the
        // debt as old as days says, as nothing is paid on it.
        EXPECT_TRUE(app.db.run("INSERT INTO sales(shift_id,user_id,customer_id,created_at,kind,total)"
                               " VALUES(1,1,?1,?2,'credito',20000)",
                               add_customer(name), date_in_days(-days) + " 10:00:00"));
    }

    void set(std::string_view key, std::string_view value) { EXPECT_TRUE(set_setting(app.db, key, value)); }
};

TEST_F(AlertsScreenTest, EachKindBeginsExactlyAtItsLimit)
{
    // With 3 days of warning, -1 is overdue, 0 and 3 are due soon, and 4 is not listed.
    for (const int days : {-1, 0, 3, 4})
        add_layaway(fmt::format("Aparta {}", days), days);
    // The term is 30 days and the warning 3: 26 is still left out, 27 is the first to be listed
    // and 30 the first to be past.
    for (const int days : {26, 27, 30})
        add_debtor(fmt::format("Debe {}", days), days);
    add_category("Blusa", 120'00, 2);
    add_category("Falda", 150'00, 3);
    ASSERT_TRUE(app.db.run("UPDATE categories SET min_stock=2"));
    // Added after the update, so it keeps the minimum it was created with and gives no alert
    // although its stock is 0.
    add_category("Sin aviso", 50'00, 0);
    set("cash_alert", "3000");
    show(Screen::Avisos);
    // One overdue, two due soon, two debtors and one category make the 6. The cash isn't among
    // them, because a limit of 3000 is only reached by the 3000'00 in the till, not passed.
    for (const char* text : {"Apartados vencidos (1)", "Apartados que vencen en los próximos 3 días (2)",
                             "27 (faltan 3)", "30 (ya cumplió)", "Avisos pendientes: 6"})
        EXPECT_TRUE(till.shows(text)) << text << '\n' << till.everything();

    till.click("Aparta -1");
    EXPECT_EQ(app.screen, Screen::Apartados);
    show(Screen::Avisos);
    till.click("Debe 30");
    EXPECT_EQ(app.screen, Screen::Creditos);
    show(Screen::Avisos);
    till.click("Blusa $120: quedan 2 (aviso con 2)");
    EXPECT_EQ(app.screen, Screen::Inventario);
}

TEST_F(AlertsScreenTest, TooMuchCashLeadsToAWithdrawal)
{
    set("cash_alert", "2999.99");
    // The till is one cent over the limit now. Both the text and the button have to end at the
    // withdrawal, and Esc closes it before the next round.
    for (const char* button : {"Se recomienda hacer un retiro", "Hacer retiro (F8)"}) {
        show(Screen::Avisos);
        till.click(button);
        EXPECT_TRUE(app.modal.get<CashMovementDialog>());
        till.press(Key::esc);
    }
}

TEST_F(AlertsScreenTest, ADamagedTableIsNoGoodNews)
{
    ASSERT_TRUE(app.db.run("ALTER TABLE categories RENAME TO danada"));
    for (const Screen screen : {Screen::Avisos, Screen::Cobrar, Screen::Inventario}) {
        // Cleared each time, so that every screen has to report the failure itself and not leave
        // the message of the one before.
        app.status.reset();
        show(screen);
        EXPECT_TRUE(status().contains("danada") || status().contains("categories")) << status();
        EXPECT_FALSE(till.shows("Todo en orden."));
    }
}

TEST_F(AlertsScreenTest, WalletsAndSharedPhonesAreForAdministrators)
{
    set("wallet_on", "1");
    // Marta's 150'00 is above the 100'00 that calls for a reminder. The three phones are the same
    // ten digits written differently, so they form one group, and the alerts are 2.
    ASSERT_TRUE(adjust_wallet(app.db, rosa, add_customer("Marta", "614 123 4567"), 150'00, "Regalo"));
    add_customer("Marta R.", "614-123-4567");
    add_customer("M. Ruiz", "6141234567");
    log_in(ana);
    show(Screen::Avisos);
    EXPECT_FALSE(till.shows_part("Avisos pendientes") || till.shows_part("Marta"));

    log_in(rosa);
    show(Screen::Avisos);
    EXPECT_TRUE(till.shows("Avisos pendientes: 2"));
    std::string opened;
    bool has_browser = false;
    // Stands in for the browser and answers has_browser. It holds references to the locals here,
    // so it has to be taken out before the test ends.
    set_browser_for_tests([&](std::string_view url) {
        opened = url;
        return has_browser;
    });
    till.click("Avisar por WhatsApp");
    EXPECT_EQ(status(), "No se abrió el navegador. El aviso a Marta sigue pendiente.");
    has_browser = true;
    // The button can be clicked again because the failed attempt left Marta on the list and is no
    // longer under way.
    till.click("Avisar por WhatsApp");
    set_browser_for_tests({});
    EXPECT_TRUE(opened.contains("526141234567"));
    // The list is empty once she is marked, so the card shows its other text.
    EXPECT_TRUE(till.shows("Nadie llegó a $100.00 desde su último aviso."));
    till.click("M. Ruiz");
    EXPECT_EQ(app.screen, Screen::Clientes);
}

} // namespace
} // namespace tendora
