/*
 * Tests the wallet's ledger through its public functions against a real `Db`, mostly for the one
 * customer `marta`. Payments, spending, cancellations and corrections go in, and `state()` reads
 * back the balance and the progress that result. Sale ids are plain numbers chosen by each test;
 * they tie a cancellation to the earlier rows of that sale. Steps within a test build on each
 * other, so their order matters.
 */
#include "db/monedero/monedero.h"
#include "pruebas/almacen/clientela.h"

#include <fmt/format.h>

namespace tendora {
namespace {

class LibroDelMonedero : public CustomersTest {
protected:
    // A failed ASSERT leaves only this helper, not the test that called it, so later expectations
    // still run.
    void pay(Cents paid, Id sale) { ASSERT_TRUE(earn_wallet_credit(db, ana, marta, paid, sale, "")); }
    void cancel(Id sale, Refund refund) { ASSERT_TRUE(reverse_wallet_for_cancelled_sale(db, rosa, sale, refund)); }
    void adjust(Cents amount) { ASSERT_TRUE(adjust_wallet(db, rosa, marta, amount, "prueba")); }

    /// "balance, progress"
    std::string state()
    {
        const WalletSummary wallet = get_wallet_summary(db, marta).value().value();
        return fmt::format("{}, {}", format_money_short(wallet.balance), format_money_short(wallet.progress));
    }
};

TEST_F(LibroDelMonedero, EveryThresholdReachedEarnsAndTheRestWaits)
{
    pay(499'999, 1);
    EXPECT_EQ(state(), "$0, $4,999.99");
    pay(1, 2);
    EXPECT_EQ(state(), "$100, $0");
    EXPECT_EQ(
        list_wallet_history(db, marta)->front(),
        (WalletEntry{"2026-03-05 10:00:00", "premio", 10'000, 500'000, 2, "Por cada $5,000.00 en compras", "Ana"}));
    // The progress was 0, so 1'600'000 holds three times 500'000: three rewards of 10'000, and
    // 100'000 waits.
    pay(1'600'000, 3);
    EXPECT_EQ(state(), "$400, $1,000");
    EXPECT_EQ(sum_wallet_purchases(db, marta), 2'100'000);
    EXPECT_EQ(list_wallet_balances(db), (WalletBalances{{marta, 40'000}}));
}

TEST_F(LibroDelMonedero, SwitchedOffItCountsNothingButStillPays)
{
    adjust(10'000);
    set("wallet_on", "true");
    // Only "1" switches the wallet on. With "true" this payment leaves no progress, yet the 10'000
    // can be spent.
    pay(500'000, 1);
    EXPECT_EQ(message(use_wallet_in_sale(db, ana, marta, 10'001, 2)), "El monedero solo tiene $100.00.");
    ASSERT_TRUE(use_wallet_in_sale(db, ana, marta, 10'000, 2));
    EXPECT_EQ(state(), "$0, $0");

    set("wallet_on", "1");
    set("wallet_every", "abc");
    // "abc" reads as 0, so there is no threshold to reach: the money counts as progress but earns
    // nothing.
    pay(500'000, 3);
    EXPECT_EQ(state(), "$0, $5,000");
}

TEST_F(LibroDelMonedero, ACancellationTakesBackRewardsEvenWhenSpent)
{
    pay(400'000, 1);
    pay(1'200'000, 2);
    ASSERT_TRUE(use_wallet_in_sale(db, ana, marta, 8'000, 3));
    pay(20'000, 3);
    EXPECT_EQ(state(), "$220, $1,200");
    // Of 1'620'000 paid, 420'000 remain, which justify none of the three rewards. Taking back
    // 30'000 from 22'000 leaves -8'000.
    cancel(2, {.cash = 1'200'000});
    EXPECT_EQ(state(), "-$80, $4,200");
    cancel(3, {.transfer = 20'000, .wallet = 8'000});
    EXPECT_EQ(state(), "$0, $4,000");
    // Nothing was ever booked for sale 99, so its refund changes nothing.
    cancel(99, {.cash = 8'000, .wallet = 8'000});
    EXPECT_EQ(state(), "$0, $4,000");
}

TEST_F(LibroDelMonedero, NoMoreRewardsAreTakenThanWereGiven)
{
    pay(500'000, 1);
    set("wallet_every", "100");
    pay(10'000, 2);
    // Two rewards were given, the second at the lowered threshold of $100. Both go, and their
    // bases of 500'000 and 10'000 return: -500'000 + 510'000 - 0 would be too much, as the
    cancel(1, {.cash = 500'000});
    EXPECT_EQ(state(), "$0, -$4,800");
}

TEST_F(LibroDelMonedero, GivesBackNeitherMoreThanTheRefundNorMoreThanItPaid)
{
    adjust(10'000);
    for (const Id sale : {1, 2})
        ASSERT_TRUE(use_wallet_in_sale(db, ana, marta, 5'000, sale));
    cancel(1, {.wallet = 3'000});
    EXPECT_EQ(state(), "$30, $0");
    // The sale took 5'000 from the wallet, so 5'000 of the 9'000 comes back: 3'000 + 5'000 =
    // 8'000.
    cancel(2, {.wallet = 9'000});
    EXPECT_EQ(state(), "$80, $0");
}

TEST_F(LibroDelMonedero, WhatAnExchangeKeptInTheShopStillCounts)
{
    pay(500'000, 1);
    cancel(1, {.cash = 4'000, .card = 6'000}); // the rest had been exchanged
    EXPECT_EQ(state(), "$0, $4,900");
}

TEST_F(LibroDelMonedero, ACorrectionNeedsAnAdministratorAnAmountAndAReason)
{
    EXPECT_EQ(message(adjust_wallet(db, ana, marta, 1, "x")), "Solo administración puede corregir el monedero.");
    // The lowest value has no positive counterpart, so a check that negates it would overflow.
    for (const Cents amount : {Cents{0}, highest_amount + 1, std::numeric_limits<Cents>::min()})
        EXPECT_EQ(message(adjust_wallet(db, rosa, marta, amount, "x")), "Escribe la cantidad a sumar o quitar.");
    EXPECT_EQ(message(adjust_wallet(db, rosa, marta, 1, " ")), "Escribe el motivo.");
    ASSERT_TRUE(adjust_wallet(db, rosa, marta, -5'000, " error "));
    EXPECT_EQ(state(), "-$50, $0");
    EXPECT_EQ(audited("monedero"), Texts{"Cliente 1: -$50.00 (error)"});
}

TEST_F(LibroDelMonedero, RemindsAgainOnlyAboveTheBalanceLastTold)
{
    ASSERT_TRUE(adjust_wallet(db, rosa, import_customer("Sin teléfono"), 50'000, "x"));
    const auto due = [&] { return list_wallet_reminders(db).value().size(); };
    adjust(9'999);
    EXPECT_EQ(due(), 0u);
    adjust(1);
    EXPECT_EQ(list_wallet_reminders(db), (std::vector<WalletReminder>{{"Marta", "6141234567", marta, 10'000}}));
    adjust(10'000);
    ASSERT_TRUE(mark_wallet_notified(db, rosa, marta));
    EXPECT_EQ(audited("monedero_aviso"), Texts{"Cliente 1: aviso por WhatsApp ($200.00)"});
    EXPECT_EQ(due(), 0u);
    // The balance last told was 20'000, so a single cent more makes the reminder due again.
    adjust(1);
    EXPECT_EQ(due(), 1u);
    set("wallet_notify", "0");
    EXPECT_EQ(due(), 0u);
}

} // namespace
} // namespace tendora
