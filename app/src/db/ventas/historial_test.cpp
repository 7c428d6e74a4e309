/*
 * Checks that read_history sorts tickets and layaways together before it cuts the list. Five
 * records are stored with ties in cashier, customer, total and status, and each column is read in
 * both directions with room for two.
 */
#include "db/ventas/historial.h"
#include "pruebas/almacen/clientela.h"

#include <fmt/format.h>

namespace tendora {
namespace {

using TicketHistory = CustomersTest;

TEST_F(TicketHistory, IsSortedOverEverythingBeforeItIsCut)
{
    // Two customers whose names differ only in accent and capital must share one place, so among
    // their records the newest win.
    const Id angel = import_customer("Ángel");
    const Id other_angel = import_customer("angel");
    ASSERT_TRUE(db.run(
        "INSERT INTO sales(id,created_at,shift_id,user_id,customer_id,kind,total,status) VALUES"
        " (1,'2026-01-01 10:00:00',1,1,NULL,'contado',900,'ok'), (2,'2026-01-02 10:00:00',1,2,?1,'credito',100,"
        "'cancelada'), (3,'2026-01-03 10:00:00',1,2,?2,'apartado',500,'ok')",
        angel, other_angel));
    ASSERT_TRUE(db.run("INSERT INTO layaways(id,created_at,due_date,user_id,customer_id,total,status) VALUES"
                       " (1,'2026-01-01 12:00:00','',1,?1,700,'activo'), (2,'2026-01-04 10:00:00','',2,?2,100,"
                       "'liquidado')",
                       marta, angel));
    // Lists tickets before layaways, each by falling id, so the text shows which two were chosen
    // and not which of them came first.
    const auto first_two = [&](HistoryColumn column, bool descending) {
        const HistoryBeginning history = read_history(db, {column, descending}, 2).value();
        EXPECT_EQ(history.count, 5);
        std::string text;
        for (const Sale& sale : history.sales)
            text += fmt::format("{} ", sale.id);
        for (const Layaway& layaway : history.layaways)
            text += fmt::format("A-{} ", layaway.id);
        return text;
    };
    using enum HistoryColumn;
    // Ascending by total, ticket 2 and layaway 2 tie at 100; descending, 900 and 700 lead.
    const std::tuple<HistoryColumn, const char*, const char*> orders[]{
        {Number, "1 A-1 ", "3 A-2 "}, {Date, "1 A-1 ", "3 A-2 "},       {Cashier, "3 A-2 ", "1 A-1 "},
        {Kind, "A-2 A-1 ", "2 1 "},   {Customer, "3 A-2 ", "A-2 A-1 "}, {Total, "2 A-2 ", "1 A-1 "},
        {Status, "3 1 ", "A-2 A-1 "},
    };
    for (const auto& [column, ascending, descending] : orders) {
        EXPECT_EQ(first_two(column, false), ascending) << static_cast<int>(column);
        EXPECT_EQ(first_two(column, true), descending) << static_cast<int>(column);
    }
}

} // namespace
} // namespace tendora
