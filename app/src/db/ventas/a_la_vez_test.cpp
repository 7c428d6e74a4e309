/// The till and the phones' side sell, cancel and take payments on one file at the same time.
#include "db/apartados/apartados.h"
#include "db/ventas/ventas_test.h"
#include "pruebas/mundo/carpeta.h"
#include "pruebas/mundo/programa.h"

#include <iostream>

namespace tendora {
namespace {

// Between them, the two try twice as much as the wallet holds and as the layaway lacks.
constexpr int rounds = 200;
constexpr Cents from_wallet = 10000 / rounds;
constexpr Cents instalment = 25000 / rounds;
constexpr Id shift = 1;
constexpr Id layaway = 1;

/// Refusing what the other program did first is right. A store that is busy is not.
template <class T>
bool is_answered(const Result<T>& result)
{
    if (result || result.error().kind == AppError::Kind::Invalid)
        return true;
    std::cerr << message(result) << '\n';
    return false;
}

bool work_the_till(const std::filesystem::path& file)
{
    Db db = open_database(file).value();
    bool well = db.run_batch("PRAGMA synchronous=OFF").has_value(); // the faster, the more they collide
    for (Id round = 1; well && round <= rounds; ++round)
        well = register_simple_sale(db, ana, shift, {{blouses(1)}}, 10000, 0) &&
               is_answered(cancel_sale(db, rosa, shift, round, "Error")) &&
               is_answered(register_cash_sale(
                   db, ana, shift, {{skirts(1)}},
                   {.card = 25000 - from_wallet, .customer_id = marta, .wallet = from_wallet})) &&
               is_answered(register_layaway_payment(db, ana, shift, layaway, instalment, "efectivo"));
    return well;
}

void prepare_shop(const std::filesystem::path& file)
{
    Db db = open_database(file).value();
    ASSERT_TRUE(db.run_batch("PRAGMA synchronous=OFF"));
    add_staff(db);
    stock_the_shop(db);
    ASSERT_TRUE(set_setting(db, "wallet_on", "0")); // nothing is earned meanwhile
    ASSERT_EQ(open_shift(db, ana, 0), shift);
    ASSERT_EQ(create_layaway(db, ana, shift, marta, {{skirts(1)}}, "2026-04-05", 0, "efectivo"), layaway);
    for (int round = 1; round <= rounds; ++round)
        ASSERT_TRUE(register_simple_sale(db, ana, shift, {{blouses(1)}}, 10000, 0));
}

TEST(TwoPrograms, NeverPayOrTakeTheSameMoneyTwice)
{
    const TestFolder folder;
    const auto file = folder / "tienda.db";
    set_clock_for_tests(DateTime{{2026, 3, 5}, 9});
    prepare_shop(file);
    const pid_t till = start_program([&] { return work_the_till(file); });
    const pid_t phones = start_program([&] { return work_the_till(file); });
    EXPECT_TRUE(ended_well(till));
    EXPECT_TRUE(ended_well(phones));
    set_clock_for_tests(std::nullopt);

    Db db = open_database(file).value();
    const CashSummary summary = get_shift_summary(db, shift).value();
    EXPECT_EQ(summary.cancelled_count, rounds);
    EXPECT_EQ(summary.cancellations_cash, rounds * 10000);
    EXPECT_EQ(summary.layaway_payments_cash, 25000);
    EXPECT_EQ(summary.sales_card, rounds * 25000 - 10000);
    EXPECT_EQ(get_wallet_balance(db, marta), 0);
    EXPECT_EQ(expected_cash(summary), 2 * rounds * 10000 + 25000);
    EXPECT_EQ(db.values<int>("SELECT stock FROM categories ORDER BY id"),
              (std::vector{20 - 2 * rounds, 19 - rounds}));
}

} // namespace
} // namespace tendora
