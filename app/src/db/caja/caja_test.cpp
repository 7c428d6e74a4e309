/*
 * Tests opening, reading and summing shifts, mostly on rows written straight with SQL, so that
 * damaged texts, odd times and moved numbers can be set up. The last test needs real concurrency:
 * it forks two processes that open the same store file, holds both at a pipe and lets them go
 * together. `Pipe`, `act_in_child` and `run_in_two_processes` serve that test alone. Each child
 * sends "ready" and then its result, and the parent must read them in that order.
 */
#include "db/caja/caja.h"
#include "pruebas/almacen/almacen.h"
#include "pruebas/mundo/carpeta.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

namespace tendora {
namespace {

TEST_F(CashTest, OneShiftAtATimeOpensWithAPlausibleAmount)
{
    // One cent below the range and one above it; the 999'999'999 further down is the highest
    // amount accepted.
    for (const Cents wrong : {-1LL, 1'000'000'000LL})
        EXPECT_EQ(message(open_shift(db, ana, wrong)), "El dinero inicial no es válido.");
    EXPECT_EQ(get_open_shift(db).value(), std::nullopt);

    const Id id = open_shift(db, ana, 999'999'999).value();
    EXPECT_EQ(message(open_shift(db, rosa, 0)), "Ya hay un turno abierto.");
    EXPECT_EQ(get_open_shift(db).value()->opener, "Ana");
    EXPECT_EQ(audited("inicio_turno"), Texts{"Turno 1 con $9,999,999.99"});
    EXPECT_TRUE(check_shift_open(db, id));
    // No shift has this number, and the answer is the same as for a closed one.
    EXPECT_EQ(message(check_shift_open(db, id + 1)), shift_is_closed);
}

TEST_F(CashTest, DamagedRecountsAreSkipped)
{
    const Id id = open_shift(db, ana, 0).value();
    // Covers a space before a number, an empty piece, a letter and a negative number; the empty
    // piece and the letter are dropped.
    ASSERT_TRUE(db.run("UPDATE shifts SET recounts='12000, 13000,,x,-5' WHERE id=?1", id));
    EXPECT_EQ(get_shift(db, id).value()->recounts, (std::vector<Cents>{12000, 13000, -5}));
}

TEST_F(CashTest, ListsMovementsNewestFirst)
{
    ASSERT_TRUE(db.run("INSERT INTO customers(id,name,created_at) VALUES(7,'Lupita','2026-01-01')"));
    // The times sit on both edges of 5 March: 23:59:59 and 00:00:00 belong to the day, midnight of
    // the 6th does not. Movement 3 has the earliest time but the highest id and is expected first,
    // so "newest" goes by id. Customer 8 does not exist, which must leave an empty name rather
    // than lose the withdrawal.
    ASSERT_TRUE(
        db.run("INSERT INTO movements(id,shift_id,user_id,created_at,kind,method,amount,customer_id,ref_id,note,"
               "authorized_by) VALUES"
               "(1,1,2,'2026-03-05 23:59:59','apartado','tarjeta',500,7,31,'Abono',NULL),"
               "(2,1,2,'2026-03-06 00:00:00','retiro','efectivo',900,8,NULL,'Bolsas',1),"
               "(3,2,2,'2026-03-05 00:00:00','venta','efectivo',100,NULL,NULL,'',NULL)"));
    const Movement payment{1, "2026-03-05 23:59:59", "Ana", "apartado", "tarjeta", 500, "Abono", "Lupita", 31, ""};
    const Movement withdrawal{2, "2026-03-06 00:00:00", "Ana", "retiro", "efectivo", 900, "Bolsas", "", {}, "Rosa"};

    EXPECT_EQ(list_shift_movements(db, 1).value(), (std::vector{withdrawal, payment}));
    EXPECT_EQ(list_shift_withdrawals(db, 1).value(), std::vector{withdrawal});
    const auto day = list_movements_between(db, "2026-03-05", "2026-03-05").value();
    ASSERT_EQ(day.size(), 2u);
    EXPECT_EQ(day.front().id, 3);
    EXPECT_EQ(day.back(), payment);
}

TEST_F(CashTest, SummaryAddsSalesAndMoney)
{
    const Id morning = open_shift(db, ana, 50000).value();
    move_money(morning, "venta", "efectivo", 10000);
    // One ticket for each case: paid at once, on credit, cancelled, and from a layaway. The last
    // must not count as a cash or a credit sale.
    ASSERT_TRUE(db.run("INSERT INTO sales(id,shift_id,user_id,created_at,kind,total,discount,status) VALUES"
                       "(1,?1,2,'2026-03-05 10:00:00','contado',10000,500,'ok'),"
                       "(2,?1,2,'2026-03-05 10:00:00','credito',7000,0,'ok'),"
                       "(3,?1,2,'2026-03-05 10:00:00','contado',4000,900,'cancelada'),"
                       "(4,?1,2,'2026-03-05 10:00:00','apartado',3000,0,'ok')",
                       morning));
    ASSERT_TRUE(db.run("INSERT INTO sale_items(sale_id,description,qty,price,discount) VALUES"
                       "(1,'Blusa',1,5000,100),(1,'Falda',1,5000,200),(3,'Saco',1,4000,50)"));
    CashSummary wanted{.opening_cash = 50000, .sales_cash = 10000};
    wanted.cancelled_count = 1;
    // Ticket 1 gives 500 on the whole and 100 + 200 on its lines. The 900 and 50 of the cancelled
    // ticket stay out.
    wanted.discounts = 800;
    wanted.credit_sales_total = 7000;
    wanted.cash_sales_count = 1;
    wanted.cash_sales_total = 10000;
    EXPECT_EQ(get_shift_summary(db, morning).value(), wanted);
    EXPECT_EQ(get_shift_summary(db, 99).value(), CashSummary{});

    // The first shift closes after midnight but still belongs to the day it opened. With the
    // afternoon shift the opening cash is 50000 + 30000 = 80000; the 1 of the next day's shift
    // must not be added.
    ASSERT_TRUE(db.run("UPDATE shifts SET opened_at='2026-03-05 09:00:00', closed_at='2026-03-06 00:30:00'"));
    ASSERT_TRUE(db.run("INSERT INTO shifts(user_id,opened_at,opening_cash) VALUES(2,'2026-03-05 16:00:00',30000),"
                       "(2,'2026-03-06 09:00:00',1)"));
    wanted.opening_cash = 80000;
    EXPECT_EQ(day_cash_totals(db, "2026-03-05").value(), wanted);

    // Added to the 10000 already there, this would go past the largest `Cents`. Only that a
    // summary comes back is asked, not its figures.
    move_money(morning, "venta", "efectivo", std::numeric_limits<Cents>::max());
    EXPECT_TRUE(get_shift_summary(db, morning)) << "an absurd amount must not stop the cut";
}

/// Reading all tickets is the truth that the quick way to a shift's tickets has to meet.
TEST_F(CashTest, FindsEveryTicketOfAShiftInALargeShop)
{
    // Each of the 200 shifts gets 40 tickets in a row, so times and numbers normally rise
    // together. The updates break that: tickets 20 and 7990, of shifts 1 and 200, get a time years
    // too early, ticket 90 of shift 3 becomes 8001, and shift 5 becomes 201 with its tickets
    // following.
    ASSERT_TRUE(db.run_batch(R"(
        WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<200)
        INSERT INTO shifts(id,user_id,opened_at,opening_cash,closed_at)
            SELECT i, 2, datetime('2026-01-01','+'||i||' days'), 0, datetime('2026-01-01','+'||i||' days','+9 hours') FROM n;
        WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i+1 FROM n WHERE i<7999)
        INSERT INTO sales(id,shift_id,user_id,created_at,kind,total)
            SELECT i+1, i/40+1, 2, datetime('2026-01-01','+'||(i/40+1)||' days','+'||(i%40)||' minutes'), 'contado', 100 FROM n;
        -- rung up while the computer's clock was wrong
        UPDATE sales SET created_at='2009-01-01 00:00:00' WHERE id IN (7990, 20);
        -- brought back from the recycle bin after their numbers had been taken: a ticket, and a whole shift
        UPDATE sales SET id=8001 WHERE id=90;
        UPDATE shifts SET id=201 WHERE id=5;
        UPDATE sales SET shift_id=201 WHERE shift_id=5;
    )"));
    // Shift 5 no longer exists and must give 0; its 40 tickets are found under 201.
    for (Id shift = 1; shift <= 201; ++shift)
        EXPECT_EQ(get_shift_summary(db, shift)->cash_sales_count, shift == 5 ? 0 : 40) << "shift " << shift;
}

using Action = std::function<std::string(Db&)>;

// Owns both ends of a pipe: 0 reads, 1 writes. After a fork each process has its own copy, and a
// reader sees the end only when all copies of the writing end are closed.
struct Pipe {
    Pipe() { EXPECT_EQ(pipe(ends), 0); }
    ~Pipe()
    {
        close_end(0);
        close_end(1);
    }
    void close_end(int end)
    {
        // The -1 marks the end as closed, so that the destructor does not close the same number
        // again.
        if (ends[end] >= 0)
            close(std::exchange(ends[end], -1));
    }
    void send(std::string_view text) { EXPECT_EQ(write(ends[1], text.data(), text.size()), ssize_t(text.size())); }
    std::string receive()
    {
        // Waits until something is written or no writer is left, which gives an empty text, as a
        // failed read does. One read is enough for the short answers sent here.
        char buffer[400];
        return {buffer, static_cast<std::size_t>(std::max<ssize_t>(read(ends[0], buffer, sizeof buffer), 0))};
    }

    int ends[2];
};

/// Opens the store, says so, and acts when the other end of `start` is closed.
[[noreturn]] void act_in_child(const std::filesystem::path& store, const Action& action, Pipe& start,
                               Pipe& answer) noexcept
{
    // Without this the child would hold a writing end of `start` itself and wait for ever below.
    start.close_end(1);
    // Opened before "ready" is sent, so that the time this takes does not put one child ahead of
    // the other.
    Db db = open_database(store).value();
    answer.send("ready");
    start.receive();
    answer.send("done: " + action(db));
    // Ends the child here, without the exit handlers and destructors it inherited from the test
    // program.
    _exit(0);
}

/// Runs `action` in two processes at the same moment; gives both answers, sorted.
Texts run_in_two_processes(const std::filesystem::path& store, const Action& action)
{
    Pipe start;
    Pipe answers[2];
    for (Pipe& answer : answers) {
        if (fork() == 0)
            act_in_child(store, action, start, answer);
        answer.close_end(1);
    }
    // Both children have the store open and are about to wait once these two answers are in.
    for (Pipe& answer : answers)
        EXPECT_EQ(answer.receive(), "ready");
    // Nothing is sent; closing the last writing end wakes both children together.
    start.close_end(1);
    Texts texts{answers[0].receive(), answers[1].receive()};
    // Collects both children; `wait` gives -1 once none is left.
    while (wait(nullptr) > 0) {
    }
    // Either process may win, so the answers are put in a fixed order before they are compared.
    std::ranges::sort(texts);
    return texts;
}

TEST(Cash, OfTwoProcessesOnlyOneOpensOrCutsTheShift)
{
    const TestFolder folder;
    const auto store = folder / "tendora.db";
    {
        // Closed before the fork, because an SQLite connection must not be carried into a child
        // process.
        Db db = open_database(store).value();
        add_staff(db);
    }
    // "done: " with nothing after it is the process that succeeded; the other has to get the
    // ordinary sentence, not a database error.
    EXPECT_EQ(run_in_two_processes(store, [](Db& db) { return message(open_shift(db, ana, 50000)); }),
              (Texts{"done: ", "done: Ya hay un turno abierto."}));
    EXPECT_EQ(
        run_in_two_processes(
            store,
            [](Db& db) { return message(close_shift(db, ana, "123456", {.shift_id = 1, .counted = 50000})); }),
        (Texts{"done: ", "done: " + std::string(shift_is_closed)}));

    // One opening and one cut: the two refused attempts left no audit row.
    Db db = open_database(store).value();
    EXPECT_EQ(db.value<std::int64_t>("SELECT COUNT(*) FROM audit WHERE action IN ('inicio_turno','corte')").value(),
              2);
}

} // namespace
} // namespace tendora
