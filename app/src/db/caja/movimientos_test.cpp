/*
 * Tests withdrawals and deposits: who may make them, who is recorded as authorizer, and what the
 * drawer allows. Rosa is the administrator and Ana the employee. One test walks a table of
 * policies, users and PINs; the others cover the limits of amount and drawer, closed shifts, the
 * order of the checks, and approvals whose giver loses the role.
 */
#include "db/base/ajustes.h"
#include "pruebas/almacen/almacen.h"

namespace tendora {
namespace {

constexpr std::string_view needs_pin = "Este retiro necesita el NIP de administración.";

// For a movement that succeeded, as `value()` is called on it. A NULL in the column comes back as
// an empty optional.
std::optional<Id> authorizer(Db& db, const Result<Id>& movement)
{
    return db.value<std::optional<Id>>("SELECT authorized_by FROM movements WHERE id=?1", movement.value()).value();
}

TEST_F(CashTest, WithdrawalsFollowThePolicy)
{
    // Large enough for the whole table: the accepted withdrawals add up to 280002, so the drawer
    // refuses none of them.
    const Id shift = open_shift(db, ana, 1'000'000).value();
    const PinApproval none;
    const PinApproval right{rosa.id, "123456"};
    const PinApproval wrong{rosa.id, "654321"};
    // Ana's PIN is her own and correct, but she is no administrator; the answer is the same as for
    // a wrong one.
    const PinApproval employee{ana.id, "123456"};
    const struct {
        const char* policy;
        User user;
        Cents amount;
        PinApproval approval;
        std::string_view answer;
        std::optional<Id> authorizer;
    } cases[] = {
        {"libre", ana, 60000, none, "", {}},
        {"libre", ana, 60000, right, "", {}}, // a PIN nobody asked for authorises nothing
        {"tope", ana, 50000, none, "", {}},
        {"tope", ana, 50001, none, needs_pin, {}},
        {"tope", ana, 50001, right, "", rosa.id},
        {"autorizacion", ana, 1, none, needs_pin, {}},
        {"autorizacion", ana, 1, wrong, "El NIP de autorización no es correcto.", {}},
        {"autorizacion", ana, 1, employee, "El NIP de autorización no es correcto.", {}},
        {"autorizacion", ana, 1, right, "", rosa.id},
        {"autorizacion", rosa, 60000, none, "", {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.policy << " " << c.user.name << " " << c.amount);
        ASSERT_TRUE(set_setting(db, "withdraw_policy", c.policy));
        const auto done = withdraw_cash(db, c.user, shift, c.amount, "Bolsas", c.approval);
        EXPECT_EQ(message(done), c.answer);
        // A refused withdrawal has no row to look up.
        EXPECT_EQ(done ? authorizer(db, done) : std::nullopt, c.authorizer);
    }
}

TEST_F(CashTest, NobodyTakesMoreThanTheDrawerHolds)
{
    const Id shift = open_shift(db, ana, 20000).value();
    // One is below the lowest amount, the other above the highest; the message does not tell them
    // apart.
    for (const Cents wrong : {0LL, 1'000'000'000LL})
        EXPECT_EQ(message(withdraw_cash(db, rosa, shift, wrong, "Bolsas", {})), "Escribe una cantidad mayor a $0.");
    EXPECT_EQ(message(withdraw_cash(db, rosa, shift, 1, " \t", {})), "Escribe el motivo del retiro.");

    ASSERT_TRUE(deposit_cash(db, rosa, shift, 10000, "Cambio", {}));
    // The drawer should hold 20000 + 10000 = 30000, so one cent more is refused, and the next
    // withdrawal takes it all.
    EXPECT_EQ(message(withdraw_cash(db, rosa, shift, 30001, "Banco", {})), "En caja solo debe haber $300.00.");
    // Neither Rosa's deposit nor the refusals raise an alert; Ana's withdrawal below does.
    EXPECT_TRUE(alerts.empty());
    ASSERT_TRUE(withdraw_cash(db, ana, shift, 30000, "  Banco ", {}));
    EXPECT_EQ(list_shift_withdrawals(db, shift)->front().note, "Banco");
    EXPECT_EQ(audited("retiro"), Texts{"$300.00: Banco"});
    EXPECT_EQ(alerts, Texts{"Retiro de efectivo · Ana: $300.00: Banco"});

    // Sets the date directly, without a cut. The drawer is empty by now, so the answer also shows
    // that the shift is checked before the cash.
    ASSERT_TRUE(db.run("UPDATE shifts SET closed_at='2026-03-05 20:00:00'"));
    EXPECT_EQ(message(withdraw_cash(db, rosa, shift, 1, "Banco", {})), shift_is_closed);
    EXPECT_EQ(message(deposit_cash(db, rosa, shift, 1, "Cambio", {})), shift_is_closed);
    EXPECT_EQ(list_shift_movements(db, shift)->size(), 2u);
}

TEST_F(CashTest, EveryDepositNamesWhoAuthorisedIt)
{
    const Id shift = open_shift(db, ana, 0).value();
    // Amount and reason are wrong too, yet the PIN is asked for first. Rosa needs none and gets to
    // the other checks.
    EXPECT_EQ(message(deposit_cash(db, ana, shift, 0, "", {})), "Meter dinero necesita el NIP de administración.");
    EXPECT_EQ(message(deposit_cash(db, rosa, shift, 0, "", {})), "Escribe una cantidad mayor a $0.");
    EXPECT_EQ(message(deposit_cash(db, rosa, shift, 1, " ", {})), "Escribe el motivo del ingreso.");
    EXPECT_EQ(authorizer(db, deposit_cash(db, ana, shift, 500, "Cambio", {rosa.id, "123456"})), rosa.id);
    EXPECT_EQ(authorizer(db, deposit_cash(db, rosa, shift, 500, "Cambio", {})), rosa.id);
    EXPECT_TRUE(alerts.empty());
}

TEST_F(CashTest, AnApprovalFromThePhoneCountsWhileItsGiverIsAnAdministrator)
{
    const Id shift = open_shift(db, ana, 1000).value();
    // Under this policy Ana cannot withdraw even one cent alone, so the approval is what lets her.
    ASSERT_TRUE(set_setting(db, "withdraw_policy", "autorizacion"));
    EXPECT_EQ(authorizer(db, withdraw_cash_approved_by(db, ana, shift, 400, "Bolsas", rosa)), rosa.id);
    EXPECT_EQ(authorizer(db, deposit_cash_approved_by(db, ana, shift, 400, "Cambio", rosa)), rosa.id);

    // The first change takes away the active flag, the second gives it back and takes the role, so
    // each is refused for one reason. The `rosa` in memory stays an administrator: the answer has
    // to come from the database.
    for (const char* change :
         {"UPDATE users SET active=0 WHERE id=1", "UPDATE users SET active=1, role='empleada'"}) {
        ASSERT_TRUE(db.run(change));
        const std::string refusal = "Quien autorizó ya no es de administración.";
        EXPECT_EQ(message(withdraw_cash_approved_by(db, ana, shift, 400, "Bolsas", rosa)), refusal);
        EXPECT_EQ(message(deposit_cash_approved_by(db, ana, shift, 400, "Cambio", rosa)), refusal);
    }
    // Just the two from before the changes.
    EXPECT_EQ(list_shift_movements(db, shift)->size(), 2u);
}

} // namespace
} // namespace tendora
