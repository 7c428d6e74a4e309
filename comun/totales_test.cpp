/*
 * Checks the sums of a shift's cash and the split of a refund, with amounts worked out by hand.
 * Movements are fed one by one into a `CashSummary`, and the totals are read from it only at the
 * end, so a movement booked in the wrong place shows in one of the three sums. Refunds need no
 * summary: they come from the sale's amounts alone.
 */
#include "comun/totales.h"

#include <gtest/gtest.h>

#include <limits>

namespace tendora {
namespace {

TEST(Totales, EveryMovementCountsWhereItBelongs)
{
    CashSummary summary;
    summary.opening_cash = 50000;
    add_movements(summary, "venta", "efectivo", 9000);
    add_movements(summary, "venta", "efectivo", 1000);
    add_movements(summary, "venta", "tarjeta", 5000);
    add_movements(summary, "venta", "monedero", 70);
    add_movements(summary, "venta", "transferencia", 2000);
    add_movements(summary, "abono_credito", "efectivo", 3000);
    add_movements(summary, "abono_credito", "tarjeta", 300);
    add_movements(summary, "abono_credito", "transferencia", 400);
    add_movements(summary, "apartado", "efectivo", 2000);
    add_movements(summary, "apartado", "", 30);
    add_movements(summary, "apartado", "transferencia", 40);
    add_movements(summary, "ingreso", "efectivo", 1000);
    add_movements(summary, "retiro", "tarjeta", 4000);
    add_movements(summary, "devolucion_apartado", "efectivo", 500);
    add_movements(summary, "cancelacion", "efectivo", 1500);
    add_movements(summary, "cancelacion", "tarjeta", 100);
    add_movements(summary, "cancelacion", "transferencia", 200);
    // Kinds are told apart by case: this one is unknown and must change no sum.
    add_movements(summary, "Venta", "efectivo", 999999);

    // 50000 + 10000 sold + 3000 + 2000 + 1000 - 4000 - 500 - 1500. The withdrawal leaves the cash
    // although its method says "tarjeta".
    EXPECT_EQ(expected_cash(summary), 60000);
    // The wallet's 70 and the 30 without a method count as card.
    EXPECT_EQ(card_total(summary), 5000 + 70 + 300 + 30 - 100);
    EXPECT_EQ(transfer_total(summary), 2000 + 400 + 40 - 200);
}

TEST(Totales, AbsurdAmountsStayAtTheBorder)
{
    constexpr Cents most = std::numeric_limits<Cents>::max();
    CashSummary summary;
    add_movements(summary, "venta", "efectivo", most);
    add_movements(summary, "venta", "efectivo", most);
    add_movements(summary, "ingreso", "efectivo", most);
    EXPECT_EQ(expected_cash(summary), most);
    summary = {};
    // Taking away the lowest number would overflow by one, so the sum has to stop at the highest.
    summary.withdrawals = std::numeric_limits<Cents>::min();
    EXPECT_EQ(expected_cash(summary), most);
}

TEST(Totales, WhatAnExchangeGaveBackComesOffTheRefund)
{
    // Paid were 500 - 100 change = 400 in cash, and 1000 in all. What exceeds the total comes off
    // the cash first, then transfer, card and wallet: for 550, the 450 too many take all 400 of
    // cash and 50 of the transfer.
    const std::pair<Cents, Refund> by_total[] = {
        {1500, {.cash = 400, .card = 300, .transfer = 200, .wallet = 100}}, // the rest was an exchange's credit
        {1000, {.cash = 400, .card = 300, .transfer = 200, .wallet = 100}},
        {999, {.cash = 399, .card = 300, .transfer = 200, .wallet = 100}},
        {550, {.card = 300, .transfer = 150, .wallet = 100}},
        {350, {.card = 250, .wallet = 100}},
        {40, {.wallet = 40}},
        {0, {}},
    };
    SaleAmounts sale{.cash = 500, .card = 300, .change_given = 100, .transfer = 200, .wallet_used = 100};
    for (const auto& [total, refund] : by_total) {
        sale.total = total;
        EXPECT_EQ(compute_refund(sale), refund) << total;
    }
}

} // namespace
} // namespace tendora
