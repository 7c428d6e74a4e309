/// For tests of the ledger: a shop with an open shift, two categories, and Marta, who has $100 in her wallet.
#pragma once

#include "comun/fechas.h"
#include "db/base/ajustes.h"
#include "db/monedero/monedero.h"
#include "db/ventas/cancelacion.h"
#include "pruebas/almacen/almacen.h"

namespace tendora {

inline constexpr Id marta = 1;

// The discount is for the whole line, not for each piece: blouses(3, 1000) comes to 29000.
inline SaleItem blouses(std::int64_t qty, Cents discount = 0)
{
    return {1, "Blusa", qty, 10000, discount};
}

inline SaleItem skirts(std::int64_t qty)
{
    return {2, "Falda", qty, 25000, 0};
}

// Returns void because ASSERT_TRUE needs it. A failed one ends only this function, and the
// fixture's constructor goes on.
inline void stock_the_shop(Db& db)
{
    ASSERT_TRUE(db.run_batch(
        "INSERT INTO categories(id,name,price,stock) VALUES(1,'Blusa',10000,20),(2,'Falda',25000,20);"
        "INSERT INTO customers(id,name,credit_limit,created_at) VALUES(1,'Marta',100000,'2026-01-01 10:00:00')"));
    ASSERT_TRUE(adjust_wallet(db, rosa, marta, 10000, "Regalo"));
}

class LedgerTest : public CashTest {
protected:
    // The clock is set first, so that the shift and the sales after it bear 2026-03-05 09:00:00.
    // Alerts are emptied last, so that a test counts only its own.
    LedgerTest()
    {
        set_clock(5, 9);
        stock_the_shop(db);
        shift = open_shift(db, ana, 0).value();
        alerts.clear();
    }
    // The set time outlives the fixture, so it is dropped here before another test can read it.
    ~LedgerTest() override { set_clock_for_tests(std::nullopt); }

    static void set_clock(int day, int hour) { set_clock_for_tests(DateTime{{2026, 3, day}, hour}); }

    // Sells as rosa. A refusal fails the test with its message but does not stop it, and the id is
    // then 0.
    Id sell(const Cart& cart, const CashPayment& payment)
    {
        const auto sold = register_cash_sale(db, rosa, shift, cart, payment);
        EXPECT_EQ(message(sold), "");
        return sold ? sold->sale_id : 0;
    }

    /// Cuts the shift an hour from now and opens the next an hour later. Returns the one that was cut.
    Id change_shift(Cents opening_cash)
    {
        // Counts in whole hours of the same day: from 9:00 the cut is at 10:00 and the opening at
        // 11:00, so it must start before 22:00.
        const DateTime now = local_now();
        set_clock(now.date.day, now.hour + 1);
        EXPECT_TRUE(close_shift(db, rosa, "123456", {.shift_id = shift}));
        set_clock(now.date.day, now.hour + 2);
        // The new shift is opened before `shift` is overwritten, and the old id is what comes
        // back.
        return std::exchange(shift, open_shift(db, ana, opening_cash).value());
    }

    Texts column(std::string_view sql) { return db.values<std::string>(sql).value(); }
    Texts stock() { return column("SELECT name||' '||stock FROM categories ORDER BY id"); }
    Texts movements()
    {
        // The trim takes off the blank that an empty note leaves at the end.
        return column("SELECT trim(kind||' '||method||' '||amount||' '||note) FROM movements ORDER BY id");
    }
    SaleDetail ticket(Id id) { return require_sale(db, id).value(); }
    Cents wallet() { return get_wallet_balance(db, marta).value(); }

    /// What the user reads of a refusal, which must have changed nothing and told nobody.
    template <class Operation>
    std::string refusal(Operation&& operation)
    {
        // The books are read before the operation runs, which happens once. One that goes through
        // gives an empty text and fails the comparison if it wrote to the books.
        const Texts before = books();
        std::string text = message(operation());
        EXPECT_EQ(books(), before) << text;
        return text;
    }

    Id shift = 0;

private:
    Texts books()
    {
        // UNION ALL keeps equal rows, so a second movement or audit entry of the same kind still
        // shows as a change.
        Texts all = column("SELECT id||status||total||' '||discount FROM sales"
                           " UNION ALL SELECT id||' '||qty||' '||discount FROM sale_items"
                           " UNION ALL SELECT name||stock FROM categories UNION ALL SELECT kind FROM movements"
                           " UNION ALL SELECT kind FROM wallet UNION ALL SELECT action FROM audit"
                           " UNION ALL SELECT label FROM trash UNION ALL SELECT opened_at FROM shifts");
        all.insert(all.end(), alerts.begin(), alerts.end());
        return all;
    }
};

} // namespace tendora
