/*
 * Compares the summary lines with exact texts, first for a store without business data and then
 * for rows placed on both sides of each condition.
 */
#include "comun/fechas.h"
#include "db/base/conteos.h"
#include "db/clientes/clientes.h"
#include "pruebas/almacen/almacen.h"

namespace tendora {
namespace {

using Counts = CashTest;

// The fixture brings two active users, one of them an administrator; everything else starts at 0.
TEST_F(Counts, OfAnEmptyShopAreInThePlural)
{
    EXPECT_EQ(describe_user_counts(db), "2 activos · 1 de administración");
    EXPECT_EQ(describe_credit_counts(db, list_open_accounts(db).value()),
              "0 clientes con saldo · deben $0.00 en total · 0 ventas a crédito");
    EXPECT_EQ(describe_ticket_counts(db), "0 tickets · 0 hoy · 0 cancelados");
    EXPECT_EQ(describe_layaway_counts(db), "0 activos · 0 vencidos · 0 entregados · 0 en total");
    EXPECT_EQ(describe_customer_counts(db), "0 clientes · 0 con compras registradas · 0 con monedero");
    EXPECT_EQ(describe_stock_counts(db), "0 categorías · 0 piezas en existencia");
}

TEST_F(Counts, LeaveOutWhatIsGoneOrNotYetDue)
{
    // The rows sit on the boundaries. Sales fall one second before midnight and exactly at it,
    // layaways are due the day before and on the day itself, and Olga's wallet goes back to 100 -
    // 100 = 0.
    ASSERT_TRUE(db.run_batch(R"(
        UPDATE users SET active=0 WHERE id=2;
        INSERT INTO categories(name,price,stock,active) VALUES('Falda',1,1204,1),('Gorra',1,5,0);
        INSERT INTO customers(name,created_at,active) VALUES('Marta','',1),('Olga','',1),('Se fue','',0);
        INSERT INTO wallet(customer_id,created_at,kind,amount) VALUES
            (1,'','premio',100),(2,'','compra',0),(2,'','premio',100),(2,'','uso',-100),
            (3,'','compra',0),(3,'','compra',0),(3,'','premio',100);
        INSERT INTO sales(shift_id,user_id,customer_id,created_at,kind,total,status) VALUES
            (1,1,1,'2026-03-04 23:59:59','credito',150050,'ok'),(1,1,2,'2026-03-05 00:00:00','credito',9,'cancelada'),
            (1,1,2,'2026-03-05 23:59:59','contado',9,'ok');
        INSERT INTO layaways(customer_id,user_id,created_at,due_date,total,status) VALUES
            (1,1,'','2026-03-04',9,'activo'),(1,1,'','2026-03-05',9,'activo'),
            (1,1,'','2026-01-01',9,'liquidado'),(1,1,'','2026-01-01',9,'cancelado');
    )"));
    // Fixes today as 2026-03-05, on which the counts of today and of overdue layaways depend.
    set_clock_for_tests(DateTime{{2026, 3, 5}, 12});
    EXPECT_EQ(describe_user_counts(db), "1 activo · 1 de administración");
    EXPECT_EQ(describe_credit_counts(db, list_open_accounts(db).value()),
              "1 cliente con saldo · deben $1,500.50 en total · 1 venta a crédito");
    // The two of today include the cancelled one.
    EXPECT_EQ(describe_ticket_counts(db), "3 tickets · 2 hoy · 1 cancelado");
    // The total of 4 also holds the cancelled layaway, which has no part of its own.
    EXPECT_EQ(describe_layaway_counts(db), "2 activos · 1 vencido · 1 entregado · 4 en total");
    // The buyers are Olga and the inactive customer, whose two purchases count once. Only Marta is
    // both active and left with a positive wallet.
    EXPECT_EQ(describe_customer_counts(db), "2 clientes · 2 con compras registradas · 1 con monedero");
    EXPECT_EQ(describe_stock_counts(db), "1 categoría · 1,204 piezas en existencia");
    // Ends the fixed date, so that it does not reach later tests in the same process.
    set_clock_for_tests(std::nullopt);
}

} // namespace
} // namespace tendora
