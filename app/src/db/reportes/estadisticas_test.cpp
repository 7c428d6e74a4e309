/*
 * Compares the statistics of one month with figures worked out by hand, from tickets placed at the
 * first and last second of the month and of the period before it. It also covers a backwards
 * period, a day that does not exist and a user without permission.
 */
#include "db/reportes/estadisticas.h"
#include "pruebas/almacen/almacen.h"

namespace tendora {
namespace {

using Estadisticas = CashTest;

TEST_F(Estadisticas, ThePeriodIsComparedWithAsManyDaysBeforeIt)
{
    // Ticket 5 is one second too early for the previous period, and its 999 must appear nowhere;
    // ticket 3 is cancelled and counts in nothing.
    ASSERT_TRUE(db.run_batch(R"(
        INSERT INTO categories(id,name,price) VALUES(1,'Blusa',100);
        INSERT INTO sales(id,shift_id,user_id,created_at,kind,total,status) VALUES
            (1,1,2,'2026-05-31 23:59:59','contado',200,'ok'), (2,1,2,'2026-05-01 00:00:00','credito',500,'ok'),
            (3,1,2,'2026-05-02 13:00:00','contado', 40,'cancelada'), (4,1,2,'2026-03-31 00:00:00','contado',170,'ok'),
            (5,1,2,'2026-03-30 23:59:59','contado',999,'ok'), (6,1,2,'2026-04-30 23:59:59','contado', 60,'ok');
        INSERT INTO sale_items(sale_id,category_id,description,qty,price,discount) VALUES
            (1,1,'',2,100,0), (2,1,'',5,100,0), (3,1,'',1,40,0), (4,1,'',2,100,20), (5,1,'',1,999,0), (6,NULL,'',1,60,0);
    )"));
    // The previous total is 170 + 60 = 230, and "Blusa" has 2 * 100 - 20 = 180. May 2026 begins on
    // a Friday, so Friday, Saturday and Sunday come five times.
    const SalesStats expected{
        .tickets = 2,
        .pieces = 7,
        .total = 700,
        .previous_from = "2026-03-31",
        .previous_to = "2026-04-30",
        .previous_tickets = 2,
        .previous_pieces = 3,
        .previous_total = 230,
        .by_weekday = {{{1, 200, 5}, {0, 0, 4}, {0, 0, 4}, {0, 0, 4}, {0, 0, 4}, {1, 500, 5}, {0, 0, 5}}},
        .by_hour = {{0, 1, 500}, {23, 1, 200}},
        .previous_by_category = {{"Precio libre", 60}, {"Blusa", 180, 1}},
    };
    EXPECT_EQ(build_sales_statistics(db, rosa, "2026-05-01", "2026-05-31"), expected);

    // The period has -29 days, so it is compared with April 30 alone, where only ticket 6 was
    // sold.
    const SalesStats backwards = build_sales_statistics(db, rosa, "2026-05-01", "2026-04-01").value();
    EXPECT_EQ(backwards.previous_total, 60);
    EXPECT_EQ(backwards.by_weekday, SalesStats{}.by_weekday);
    EXPECT_EQ(message(build_sales_statistics(db, rosa, "2026-02-30", "2026-05-31")), "Fechas no válidas.");
    EXPECT_FALSE(build_sales_statistics(db, ana, "2026-05-01", "2026-05-31"));
}

} // namespace
} // namespace tendora
