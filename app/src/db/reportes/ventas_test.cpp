/*
 * Runs the sales report and the bale purchases against rows and calls whose outcome is worked out
 * by hand. The report test plants tickets just inside and just outside a period and compares the
 * whole report at once, so one misplaced cent in it fails the test. The bale test takes two
 * purchases through recording, listing and deletion. Both also check who is refused.
 */
#include "db/base/ajustes.h"
#include "db/papelera/papelera.h"
#include "db/reportes/pacas.h"
#include "db/reportes/ventas.h"
#include "pruebas/almacen/almacen.h"

namespace tendora {
namespace {

using ReporteDeVentas = CashTest;

TEST_F(ReporteDeVentas, EveryTicketCountsWhereItBelongs)
{
    // The period will be 25 February to 3 March. Tickets 1 and 2 lie on its last and first second,
    // 5 and 6 one second outside. Ticket 4 is sold inside it and cancelled after it, ticket 5 the
    // other way round.
    ASSERT_TRUE(db.run_batch(R"(
        INSERT INTO categories(id,name,price) VALUES(1,'Blusa',100);
        INSERT INTO sales(id,shift_id,user_id,created_at,kind,total,discount,status,cancelled_at,cancelled_by) VALUES
            (1,1,2,'2026-03-03 23:59:59','contado', 170,10,'ok',NULL,NULL),
            (2,1,2,'2026-02-25 00:00:00','credito', 500, 0,'ok',NULL,NULL),
            (3,1,9,'2026-03-01 12:00:00','apartado', 60, 3,'ok',NULL,NULL),
            (4,1,1,'2026-03-01 13:00:00','contado',  40, 5,'cancelada','2026-03-04 09:00:00',2),
            (5,1,2,'2026-02-24 23:59:59','contado',  30, 0,'cancelada','2026-02-25 09:00:00',1),
            (6,1,2,'2026-03-04 00:00:00','contado', 999, 0,'ok',NULL,NULL);
        INSERT INTO sale_items(sale_id,category_id,description,qty,price,discount) VALUES
            (1,1,'',2,100,20), (2,NULL,'',1,500,0), (3,7,'',1,63,0), (4,1,'',1,50,5), (6,1,'',1,999,0);
        INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount) VALUES
            (1,2,'2026-03-03 23:59:59','venta','tarjeta',170), (1,2,'2026-03-04 00:00:00','venta','tarjeta',999);
        INSERT INTO packs(day,created_at,user_id,amount) VALUES('2026-03-03','2027',1,800), ('2026-03-04','',1,1);
    )"));
    // Discounts are 10 + 20 on ticket 1 and 3 on ticket 3, so 33; the cancelled ticket 4 adds
    // nothing. The period's cancelled total is ticket 4, by its day of sale, while Rosa's row
    // shows ticket 5, by the day she cancelled it. Blusa is 2 × 100 less 20, so 180.
    const SalesReport expected{
        .summary = {.sales_card = 170,
                    .cancelled_count = 1,
                    .discounts = 33,
                    .credit_sales_total = 500,
                    .cash_sales_count = 1,
                    .cash_sales_total = 170},
        .credit_sales_count = 1,
        .delivered_layaways_count = 1,
        .delivered_layaways_total = 60,
        .cancelled_total = 40,
        .packs_total = 800,
        .packs_count = 1,
        .by_employee = {{"Ana", 2, 670, 30, 0, 0}, {"Rosa", 0, 0, 0, 1, 30}},
        .by_day = {{"2026-02-25", 1, 500}, {"2026-03-01", 1, 60}, {"2026-03-03", 1, 170}},
        .by_week = {{"2026-02-23", 2, 560}, {"2026-03-02", 1, 170}},
        .by_month = {{"2026-02", 1, 500}, {"2026-03", 2, 230}},
        .by_category = {{"Precio libre", 1, 500}, {"Blusa", 2, 180, 1}, {"Precio libre", 1, 63, 7}},
    };
    EXPECT_EQ(expected.summary.discounts, 33);
    EXPECT_EQ(build_sales_report(db, rosa, "2026-02-25", "2026-03-03"), expected);
    EXPECT_EQ(total_sold(expected), 730);

    EXPECT_EQ(message(build_sales_report(db, ana, "2026-02-25", "2026-03-03")),
              "No tienes permiso para ver reportes. Pide autorización a administración.");
    // With this setting on Ana gets through, and a period that ends before it starts gives an
    // empty report instead of an error.
    ASSERT_TRUE(set_setting(db, "perm_reports", "1"));
    EXPECT_EQ(build_sales_report(db, ana, "2026-03-03", "2026-02-25"), SalesReport{});
}

TEST_F(ReporteDeVentas, BalesAreRecordedListedAndDeleted)
{
    // The amount is wrong here too, yet the date's message comes: the date is checked first.
    EXPECT_EQ(message(record_pack_purchase(db, rosa, "2024-02-30", 0, "")), "La fecha no es válida.");
    EXPECT_EQ(message(record_pack_purchase(db, rosa, "2026-03-05", 0, "")), "Escribe cuánto pagaste por la paca.");
    EXPECT_FALSE(record_pack_purchase(db, ana, "2026-03-05", 100, ""));
    const Id coats = record_pack_purchase(db, rosa, "2026-03-05", 250'000, " Chamarras ").value();
    const Id earlier = record_pack_purchase(db, rosa, "2026-03-01", 100, "").value();
    // The later day stands first, although that bale was recorded first. The note has lost its
    // outer spaces.
    EXPECT_EQ(list_packs(db, rosa, "2026-03-01", "2026-03-05").value(),
              (std::vector<Pack>{{coats, "2026-03-05", 250'000, "Chamarras", "Rosa", "", 0, "bolsa", 0},
                                 {earlier, "2026-03-01", 100, "", "Rosa", "", 0, "bolsa", 0}}));
    EXPECT_FALSE(list_packs(db, ana, "2026-03-01", "2026-03-05"));

    EXPECT_FALSE(delete_pack(db, ana, coats));
    EXPECT_EQ(message(delete_pack(db, rosa, coats)), "");
    EXPECT_EQ(message(delete_pack(db, rosa, coats)), "No se encontró la paca.");
    EXPECT_EQ(list_trash(db, 9).value().at(0).label, "Paca del 05/03/2026 · $2,500.00 · Chamarras");
    EXPECT_EQ(db.value<Cents>("SELECT val FROM trash_rows WHERE tbl='packs' AND col='amount'"), 250'000);
}

} // namespace
} // namespace tendora
