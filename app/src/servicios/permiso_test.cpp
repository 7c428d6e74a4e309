/*
 * Plays both ends of a phone approval: the cashier Ana asks at the till and Rosa answers through
 * the hub. The usual course is ask(), then answer(), which also draws the picture in which the
 * till takes the answer. The expectations look at the questions open on the phones, the audit log
 * and what was booked.
 */
#include "estado/caja.h"
#include "estado/venta.h"
#include "pruebas/mostrador/celular.h"
#include "servicios/permiso.h"
#include "servicios/sesion.h"
#include "web/avisos/permisos.h"

namespace tendora {
namespace {

using enum web::PermissionStatus::Kind;

class PhonePermissionTest : public TillWithPhonesTest {
protected:
    // Under this policy a withdrawal needs an approval, so its window offers the phone button.
    PhonePermissionTest() { EXPECT_TRUE(set_setting(app.db, "withdraw_policy", "autorizacion")); }

    Texts on_the_phone()
    {
        Texts texts;
        for (const web::PermissionRequest& request : web::list_open_permission_requests(*hub))
            texts.push_back(request.de + ": " + request.que);
        return texts;
    }

    void ask() { till.click("Pedir permiso al celular"); }

    // Answers the question filed last, since its id is read from next_request_id; ask() has to
    // come before it. The picture lets the till poll the answer.
    void answer(web::PermissionStatus::Kind kind)
    {
        EXPECT_TRUE(web::answer_permission_request(*hub, hub->next_request_id, {kind, rosa.name, rosa.id}));
        till.picture();
    }

    void fill_withdrawal()
    {
        till.press(Key::f8);
        till.fill("Cantidad", "100");
        // Nothing can be asked before there is a reason as well as an amount.
        EXPECT_FALSE(till.enabled("Pedir permiso al celular"));
        // The spaces must be gone from the question and the log.
        till.fill("Motivo", " Gas ");
    }

    // One entry for each withdrawal booked, so an empty list means that no money went out.
    std::vector<Id> authorizers()
    {
        return app.db.values<Id>("SELECT authorized_by FROM movements WHERE kind='retiro'").value();
    }
};

TEST_F(PhonePermissionTest, AWithdrawalIsBookedWhenTheGrantArrives)
{
    fill_withdrawal();
    ask();
    EXPECT_EQ(on_the_phone(), Texts{"Ana: Retiro de $100.00. Motivo: Gas"});
    answer(Granted);
    EXPECT_EQ(authorizers(), std::vector{rosa.id});
    EXPECT_EQ(audited("autorizado_celular"),
              Texts{"Rosa autorizó desde el celular: Retiro de $100.00. Motivo: Gas"});
    EXPECT_TRUE(hub->permission_requests.empty());
}

// Each way in which a question can fail, one after the other in the same window; every failure
// brings the button back for the next ask().
TEST_F(PhonePermissionTest, NothingElseTakesMoneyOut)
{
    fill_withdrawal();
    ask();
    answer(Refused);
    EXPECT_TRUE(till.shows("Rosa no lo autorizó."));

    ask();
    // Moves the hub's clock far enough for the question to run out.
    hubs_time += std::chrono::seconds(180);
    till.picture();
    EXPECT_TRUE(till.shows_part("Nadie respondió a tiempo."));

    ask();
    // The question on the phone was for $100.00, so a grant for it must not pass $400.00.
    till.fill("Cantidad", "400");
    answer(Granted);
    EXPECT_TRUE(till.shows_part("Cambiaste los datos"));

    ask();
    // Deactivates Rosa between the question and her answer.
    ASSERT_TRUE(app.db.run("UPDATE users SET active=0 WHERE id=1"));
    answer(Granted);
    EXPECT_TRUE(till.shows("Quien respondió ya no es de administración."));

    ask();
    till.click("Cancelar");
    EXPECT_EQ(on_the_phone(), Texts{});
    ask();
    till.press(Key::esc);
    EXPECT_EQ(on_the_phone(), Texts{});
    EXPECT_TRUE(authorizers().empty());
}

TEST_F(PhonePermissionTest, AScreenIsOpenUntilThePermissionIsWithdrawnOrLeft)
{
    const auto enter = [&] {
        till.click("Inventario");
        ask();
        answer(Granted);
        EXPECT_EQ(get_acting_user(app).id, rosa.id);
        // The question stays listed after the grant, for as long as the authorization lasts, so
        // that a phone can withdraw it.
        EXPECT_EQ(on_the_phone(), Texts{"Ana: Entrar a Inventario"});
    };
    enter();
    till.click("Terminar autorización");
    EXPECT_EQ(on_the_phone(), Texts{});

    enter();
    till.click_field();
    till.type("Blu");
    ASSERT_TRUE(web::withdraw_permission(*hub, hub->next_request_id, "Luz"));
    till.picture();
    EXPECT_EQ(app.screen, Screen::Cobrar);
    till.type("sa"); // was meant for the other screen
    EXPECT_EQ(app.sale.price_entry, "");
    // Once a moment has passed, typing belongs to the new screen.
    till.wait(1);
    till.type("150");
    EXPECT_EQ(app.sale.price_entry, "150");
    EXPECT_TRUE(till.shows("Luz quitó el permiso desde el celular."));
    EXPECT_EQ(audited("permiso_quitado"),
              Texts{"Luz quitó desde el celular el permiso para Inventario (lo había dado Rosa)"});
}

TEST_F(PhonePermissionTest, TheCutsInformationIsGrantedAndALogoutTakesTheQuestionBack)
{
    show(Screen::Caja);
    till.click("Ver información");
    ask();
    answer(Granted);
    EXPECT_TRUE(app.cash.cut.informer);

    till.click("Imprimir corte parcial");
    ask();
    EXPECT_EQ(on_the_phone(), Texts{"Ana: Imprimir el corte parcial del turno 1"});
    // Another login closes the window, and its question goes with it.
    log_in(rosa);
    EXPECT_EQ(on_the_phone(), Texts{});
}

TEST_F(PhonePermissionTest, WhoeverIsLoggedInAsksAlsoUnderAnAuthorization)
{
    enter_with_authorization(Screen::Inventario);
    till.click("Reportes");
    ask();
    EXPECT_EQ(on_the_phone(), Texts{"Ana: Entrar a Reportes"});
    answer(Granted);
    // The log names Ana, who is logged in, not the administrator whose authorization is in force.
    EXPECT_EQ(app.db.value<Id>("SELECT user_id FROM audit WHERE action='autorizado_celular'"), ana.id);
}

TEST_F(PhonePermissionTest, ALargeDiscountIsGivenWithoutAKey)
{
    ASSERT_TRUE(set_setting(app.db, "perm_discounts", "1"));
    till.type("200");
    till.press(Key::enter);
    till.press(Key::f9);
    till.click("50%");
    ask();
    // Half of the $200.00 typed above.
    EXPECT_EQ(on_the_phone(), Texts{"Ana: Descuento de $100.00 en un ticket de $200.00"});
    // Starts a NIP, which makes typed_pin non-empty and holds the answer back.
    till.type("1");
    answer(Granted);
    EXPECT_EQ(app.sale.cart.discount, 0) << "the rest of the NIP would become a price";
    // Empties the field, so this picture takes the grant that was waiting.
    till.press(Key::backspace);
    EXPECT_EQ(app.sale.cart.discount, 100'00);
    EXPECT_EQ(audited("descuento_autorizado").size(), 1u);
}

} // namespace
} // namespace tendora
