/*
 * Drives the cash dialog by keys and named fields, then checks the screen, the stored movements,
 * the audit log and the print. Each test starts with a shift open on $1,000.00. Ana plays the
 * cashier who may need approval and Rosa the administrator who does not. The tests cover who is
 * asked, a whole withdrawal, a screen authorization that must not extend to cash, and a shift
 * closed behind the dialog's back.
 */
#include "pruebas/mostrador/mostrador.h"
#include "servicios/efectivo.h"

namespace tendora {
namespace {

class CashDialogTest : public TillTest {
protected:
    // Amounts are in cents: 1000'00 is 100000, the $1,000.00 that the dialog later reports as
    // expected cash.
    CashDialogTest() { begin_shift(1000'00); }

    void set_policy(std::string_view policy) { EXPECT_TRUE(set_setting(app.db, "withdraw_policy", policy)); }

    std::vector<Movement> movements() { return list_shift_movements(app.db, app.shift->id).value(); }
};

TEST_F(CashDialogTest, WhoNeedsAnApproval)
{
    struct Case {
        User user;
        bool is_deposit;
        std::string_view policy;
        std::string_view amount;
        bool asks;
    };
    // The pair 500 and 500.01 marks the edge of the limit, which itself is still allowed. The
    // empty amounts show the difference between the kinds: a withdrawal asks nothing yet, a
    // deposit already does.
    const Case cases[] = {
        {ana, false, "libre", "900", false},     {ana, false, "tope", "500", false},
        {ana, false, "tope", "500.01", true},    {ana, false, "autorizacion", "1", true},
        {ana, false, "autorizacion", "", false}, {rosa, false, "autorizacion", "900", false},
        {ana, true, "libre", "", true},          {rosa, true, "libre", "900", false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.user.name) + " " + std::string(c.policy) + " " + std::string(c.amount));
        app.user = c.user;
        set_policy(c.policy);
        c.is_deposit ? open_deposit_dialog(app) : open_withdrawal_dialog(app);
        till.picture();
        till.fill("Cantidad", c.amount);
        EXPECT_EQ(till.shows("Autoriza:"), c.asks);
        // The expected cash is told to administrators only, and only for withdrawals.
        EXPECT_EQ(till.shows_part("En caja debe haber $1,000.00"), c.user.is_admin() && !c.is_deposit);
        app.modal.close();
    }
}

TEST_F(CashDialogTest, AWithdrawalFromTheFirstKeyToTheLastDialog)
{
    app.user = ana;
    set_policy("autorizacion");
    open_withdrawal_dialog(app);
    till.picture();
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("Escribe una cantidad mayor a $0."));
    till.type("200"); // the amount has the keyboard from the start
    till.fill("Motivo", "  Bolsas y cinta ");
    till.press(Key::enter); // without a PIN
    // The refusal released the keyboard and the PIN is the only empty field, so these digits land
    // there.
    till.type("999999");
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("El NIP de autorización no es correcto."));
    EXPECT_EQ(till.field("NIP")->text, "");
    EXPECT_EQ(till.field("Cantidad")->text, "200");
    EXPECT_TRUE(movements().empty());

    till.type(everybodys_pin); // the emptied field has the keyboard
    till.press(Key::enter);
    // Asserted, because the lines below index the first movement.
    ASSERT_EQ(movements().size(), 1);
    EXPECT_EQ(movements()[0].amount, 200'00);
    EXPECT_EQ(movements()[0].note, "Bolsas y cinta");
    EXPECT_EQ(movements()[0].authorizer, "Rosa");

    EXPECT_TRUE(till.shows("Para sacar el retiro de $200.00."));
    // Declines the drawer: no opening is audited, and the result dialog is still there to be
    // answered.
    till.press(Key::esc);
    EXPECT_TRUE(audited("abrir_cajon").empty());
    EXPECT_TRUE(till.shows("Motivo: Bolsas y cinta")) << "one Escape answers one question";
    EXPECT_TRUE(till.shows("Registró: Ana"));
    till.press(Key::enter);
    EXPECT_FALSE(app.modal.is_open());
}

TEST_F(CashDialogTest, AnAuthorizationForAScreenDoesNotReachTheDrawer)
{
    app.user = ana;
    set_policy("tope");
    enter_with_authorization(Screen::Reportes);
    till.press(Key::f8);
    // The authorization was for the reports screen, so the dialog still treats Ana as a cashier
    // and hides the expected cash.
    EXPECT_FALSE(till.shows_part("En caja debe haber"));
    till.fill("Motivo", "Bolsas");
    till.fill("Cantidad", "900");
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("Autoriza:"));
    ASSERT_TRUE(movements().empty());

    // 90 is under the limit, so the same dialog now registers without any approval.
    till.fill("Cantidad", "90");
    till.press(Key::enter);
    till.press(Key::enter); // the drawer
    ASSERT_EQ(movements().size(), 1);
    EXPECT_EQ(movements()[0].user_name, "Ana");
    EXPECT_EQ(app.db.value<Id>("SELECT user_id FROM audit WHERE action='abrir_cajon'"), ana.id);
    EXPECT_TRUE(printer.printed("Atendió:") && printer.printed("Motivo: Bolsas"));
    EXPECT_TRUE(app.temp_auth) << "the screen stays open";
}

TEST_F(CashDialogTest, GivesWayWhenTheShiftWasClosedMeanwhile)
{
    open_deposit_dialog(app);
    till.picture();
    till.fill("Cantidad", "50");
    till.fill("Motivo", "Cambio");
    // Closed directly in the database, so the dialog only finds out when Enter makes it check the
    // shift again.
    ASSERT_TRUE(close_shift(app.db, rosa, everybodys_pin, {.shift_id = app.shift->id, .counted = 1000'00}));
    till.press(Key::enter);
    EXPECT_FALSE(app.modal.is_open());
    EXPECT_TRUE(app.shift_prompt);
}

} // namespace
} // namespace tendora
