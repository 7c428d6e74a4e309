/*
 * Checks credit accounts against a real store: what a payment changes and when it is refused, how
 * the statement and the date of a debt follow from the account's lines, and how limits and terms
 * are bounded. Amounts are in cents, so 600'000 is $6,000.00. Tests that need purchases on
 * different days move the clock with go_to_day.
 */
#include "db/clientes/creditos.h"
#include "db/monedero/monedero.h"
#include "pruebas/almacen/clientela.h"

namespace tendora {
namespace {

using CuentaDeCredito = CustomersTest;

TEST_F(CuentaDeCredito, APaymentReachesTheDrawerAndEarnsButNeverExceedsTheDebt)
{
    buy_on_credit(marta, 600'000);
    const auto pay = [&](Cents amount, std::string_view method, Id in_shift) {
        return message(register_credit_payment(db, ana, in_shift, marta, amount, method));
    };
    // The refusals also fix the order of the checks: with both method and amount wrong, the method
    // is reported, and a valid payment then fails on a shift that is not open.
    EXPECT_EQ(pay(0, "vales", shift), "Forma de pago no válida.");
    EXPECT_EQ(pay(0, "tarjeta", shift), "Escribe el monto del abono.");
    EXPECT_EQ(pay(100, "tarjeta", shift + 1), shift_is_closed);
    EXPECT_EQ(pay(500'000, "efectivo", shift), "");
    // The first payment leaves 600,000 - 500,000 = 100,000, so 100,001 is one cent too many, while
    // exactly 100,000 passes.
    EXPECT_EQ(pay(100'001, "tarjeta", shift), "El abono es mayor que el saldo ($1,000.00).");
    EXPECT_EQ(pay(100'000, "tarjeta", shift), "");

    EXPECT_EQ(get_customer_credit_balance(db, marta), 0);
    // Only the cash payment is expected in the drawer; the 100,000 by card lowers the debt without
    // adding to it.
    EXPECT_EQ(expected_cash(get_shift_summary(db, shift).value()), 500'000);
    EXPECT_EQ(get_wallet_balance(db, marta), 10'000);
    // Two entries for six attempts: a refused payment is not audited.
    EXPECT_EQ(audited("abono_credito"),
              (Texts{"Cliente 1: $5,000.00 (efectivo)", "Cliente 1: $1,000.00 (tarjeta)"}));
}

TEST_F(CuentaDeCredito, APaymentIsWrittenWholeOrNotAtAll)
{
    buy_on_credit(marta, 600'000);
    // The audit entry is the last write before the commit, so without its table the payment fails
    // after movement and wallet credit were written. The unchanged balances below prove that both
    // were rolled back.
    ASSERT_TRUE(db.run_batch("DROP TABLE audit"));
    EXPECT_FALSE(register_credit_payment(db, ana, shift, marta, 500'000, "efectivo"));
    EXPECT_EQ(get_customer_credit_balance(db, marta), 600'000);
    EXPECT_EQ(get_wallet_balance(db, marta), 0);
}

TEST_F(CuentaDeCredito, ASecondComputerTakesNoPayment)
{
    buy_on_credit(marta, 10'000);
    // The copy takes over the open connection of `db` and is marked as remote, so the same data is
    // now seen as from a second computer. From here on only `copy` may be used.
    Db copy(std::move(static_cast<Connection&>(db)), true);
    EXPECT_EQ(message(register_credit_payment(copy, ana, shift, marta, 100, "efectivo")),
              "Ventas, cobros, turnos, apartados, monedero, usuarios y papelera solo se manejan en la caja del "
              "negocio. Este cambio no se guardó.");
}

TEST_F(CuentaDeCredito, TheStatementTellsTheDebtInOrder)
{
    const Id delia = import_customer("Delia", "", 30'000);
    // Another customer's purchase, which must not show up in Delia's statement. It takes ticket 1,
    // and the cancelled sale below takes ticket 2, hence "ticket 3" in the expected lines.
    buy_on_credit(marta, 1'000, 500);
    ASSERT_TRUE(register_credit_payment(db, rosa, shift, delia, 2'000, "tarjeta"));
    ASSERT_TRUE(db.run("UPDATE sales SET status='cancelada' WHERE id=?1", buy_on_credit(delia, 7'000)));
    go_to_day(6);
    buy_on_credit(delia, 50'000, 10'000);

    EXPECT_EQ(build_customer_statement(db, delia).value(),
              (std::vector<StatementLine>{
                  {"2026-01-01", "Saldo del sistema anterior", 30'000, 0, "", "importado"},
                  {"2026-03-05 10:00:00", "Abono", 0, 2'000, "tarjeta", "Rosa"},
                  {"2026-03-06 10:00:00", "Compra a crédito, ticket 3", 50'000, 0, "", "Ana"},
                  {"2026-03-06 10:00:00", "Abono", 0, 10'000, "efectivo", "Ana"},
              }));
    // 30,000 imported - 2,000 paid + 50,000 bought - 10,000 paid at once = 68,000; the cancelled
    // 7,000 is left out.
    EXPECT_EQ(get_customer_credit_balance(db, delia), 68'000);
    // The imported debt came without a date of its own, so it appears in the statement under
    // 2026-01-01 but does not date the debt; the first valid purchase does.
    EXPECT_EQ(get_customer_debt_since(db, delia).value(), "2026-03-06 10:00:00");
}

TEST_F(CuentaDeCredito, ADebtDatesFromTheFirstPurchaseSinceAllWasPaid)
{
    const Id delia = import_customer("Delia", "", 30'000, "2025-12-01");
    const auto pay = [&](Id customer, Cents amount) {
        ASSERT_TRUE(register_credit_payment(db, ana, shift, customer, amount, "efectivo"));
    };
    const auto since = [&] {
        Texts dates;
        // `->` looks into the result and `value()` into the optional date, of which the first ten
        // characters are the day.
        for (const Id customer : {marta, delia})
            dates.push_back(get_customer_debt_since(db, customer)->value().substr(0, 10));
        return dates;
    };
    // Marta settles twice: 1,000 - 400 - 600 = 0, then 2,000 - 2,000 = 0. Delia gets down to
    // 30,000 + 1,000 - 30,999 = 1 and never reaches zero, so her old date stays.
    buy_on_credit(marta, 1'000, 400);
    buy_on_credit(delia, 1'000);
    pay(marta, 600);
    pay(delia, 30'999);
    go_to_day(6);
    buy_on_credit(marta, 2'000, 2'000);
    buy_on_credit(delia, 500);
    EXPECT_EQ(since(), (Texts{"2026-03-05", "2025-12-01"})); // she owes nothing; one cent of the old debt is left

    // Delia owed 1 + 500 = 501, so this settles her account and the imported date no longer
    // counts. Of the two purchases that follow, the earlier one dates the new debt.
    pay(delia, 501);
    for (const int day : {7, 8}) {
        go_to_day(day);
        buy_on_credit(marta, 700);
        buy_on_credit(delia, 700);
    }
    EXPECT_EQ(since(), (Texts{"2026-03-07", "2026-03-07"}));
    // The customer list must give the same dates as the single lookup.
    const auto debtors = list_customers(db, "", 9, true).value();
    ASSERT_EQ(debtors.size(), 2u);
    for (const CustomerRow& debtor : debtors)
        EXPECT_EQ(debtor.debt_since, "2026-03-07 10:00:00");
}

TEST_F(CuentaDeCredito, OnlyAChangedLimitIsAudited)
{
    EXPECT_EQ(message(set_credit_limit(db, ana, marta, 1)),
              "Solo administración puede cambiar el límite de crédito.");
    EXPECT_EQ(message(set_credit_limit(db, rosa, marta, -1)), "El límite no es válido.");
    EXPECT_EQ(message(set_credit_limit(db, rosa, 99, 1)), "No se encontró el cliente.");
    ASSERT_TRUE(set_credit_limit(db, rosa, marta, 200'000));
    // Repeated on purpose: it must succeed, yet the audit below holds one entry.
    ASSERT_TRUE(set_credit_limit(db, rosa, marta, 200'000));
    EXPECT_EQ(require_customer(db, marta)->credit_limit, 200'000);
    EXPECT_EQ(audited("limite_credito"), Texts{"Marta: $0.00 → $2,000.00"});
}

TEST_F(CuentaDeCredito, TheTermStaysWithinReason)
{
    // An unreadable text gives the default, 30 or 3, and a number out of range gives the nearest
    // bound. The upper bound of the warning is the term itself: 400 becomes 365, and the default
    // of 3 becomes 2 under a term of 2.
    const struct {
        std::string_view days, warn;
        CreditDays expected;
    } cases[] = {
        {"+15", "5", {15, 5}},          {"un mes", "", {30, 3}}, {"-4", "-1", {1, 0}},
        {"9999999", "400", {365, 365}}, {"2", "x", {2, 2}},
    };
    for (const auto& [days, warn, expected] : cases) {
        set("credit_days", days);
        set("credit_warn_days", warn);
        EXPECT_EQ(load_credit_day_settings(db), expected) << days;
    }
}

} // namespace
} // namespace tendora
