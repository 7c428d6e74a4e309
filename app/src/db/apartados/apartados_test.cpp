/*
 * Follows layaways through the store as they are made, paid, delivered, cancelled, deleted and
 * searched for, and checks what each step does to stock, drawer, wallet, tickets and audit log.
 * The fixture supplies a category with ten pieces and a cart of uneven amounts; its helpers reduce
 * results to texts, numbers and lists of ids. Ids count up from 1 within a test, so expectations
 * name layaways and tickets by the order in which the test made them. Amounts are in cents, and
 * the clock starts on 2026-03-05 at 10:00.
 */
#include "db/apartados/apartados.h"
#include "db/inventario/inventario.h"
#include "db/monedero/monedero.h"
#include "db/papelera/papelera.h"
#include "db/reportes/por_cobrar.h"
#include "pruebas/almacen/clientela.h"

namespace tendora {
namespace {

using Ids = std::vector<Id>;

// The member initializers below already use the store and the users, and they run before any
// `SetUp`. The base class must have both ready once it is constructed.
class LibroDeApartados : public CustomersTest {
protected:
    // Rosa makes them because `cart` carries discounts, which Ana may not give. A refusal has no
    // value, so `value()` throws and the test fails there.
    Id put_aside(const Cart& pieces, Cents deposit, std::string_view due_date = "2026-04-01")
    {
        return create_layaway(db, rosa, shift, marta, pieces, due_date, deposit, "efectivo").value();
    }

    // Empty when the payment went in, else the text of the refusal.
    std::string pay(Id id, Cents amount, std::string_view method = "efectivo")
    {
        return message(register_layaway_payment(db, ana, shift, id, amount, method));
    }

    // Keeps the order of the list, so expectations check the sorting as well as the choice.
    Ids listed(LayawayFilter filter, std::string_view search = "", std::optional<Id> customer = std::nullopt)
    {
        Ids ids;
        const auto layaways = list_layaways(db, search, filter, customer).value();
        for (const Layaway& layaway : layaways)
            ids.push_back(layaway.id);
        return ids;
    }

    std::int64_t stock() { return list_categories(db, true)->at(0).stock; }
    // Counts cash only: a card payment lowers what remains of a layaway but leaves this as it was.
    Cents drawer() { return expected_cash(get_shift_summary(db, shift).value()); }

    // Must stay above `cart`, which uses its id: members are initialized in the order of their
    // declaration.
    const Id blouses = save_category(db, rosa, {.name = "Blusa", .price = 200'000, .stock = 10}).value();
    // 3 × 200,000 is 600,000; 2 × 3,000 less the line's own 1,000 is 5,000; the last 100 comes off
    // the whole ticket, giving 604,900. The blanks around "Blusa" are there to be trimmed.
    const Cart cart{{{blouses, " Blusa ", 3, 200'000}, {std::nullopt, "Cinto", 2, 3'000, 1'000}}, 100}; // $6,049
};

TEST_F(LibroDeApartados, FromDepositToDelivery)
{
    // Due on the very day it is made, which is still allowed.
    const Id id = put_aside(cart, 100'000, "2026-03-05");
    EXPECT_EQ(require_layaway(db, id), (Layaway{id, marta, "Marta", "6141234567", "Rosa", "2026-03-05 10:00:00",
                                                "2026-03-05", 604'900, 100'000, "activo"}));
    EXPECT_EQ(stock(), 7);
    EXPECT_EQ(pay(id, 0), "Escribe el monto del abono.");
    EXPECT_EQ(pay(99, 1), "No se encontró el apartado.");
    // 504,900 remained, so this leaves 50: enough to block delivery, and one less than the next
    // payment tries.
    EXPECT_EQ(pay(id, 504'850, "tarjeta"), "");
    EXPECT_EQ(message(deliver_layaway(db, ana, shift, id)), "Todavía resta $0.50.");
    EXPECT_EQ(pay(id, 51), "El abono es mayor a lo que resta ($0.50).");
    EXPECT_EQ(pay(id, 50), "");
    EXPECT_EQ(list_layaway_movements(db, id)->front().note, "Anticipo");
    // Fully paid, yet the wallet has earned nothing: only delivery counts for it.
    EXPECT_EQ(get_wallet_progress(db, marta), 0);

    const auto [sale, items] = require_sale(db, deliver_layaway(db, ana, shift, id).value()).value();
    EXPECT_EQ(find_ticket_layaway(db, sale.id).value(), id);
    EXPECT_EQ(sale.total, 604'900);
    ASSERT_EQ(items.size(), 2u);
    // The ticket discount left this line at 599,900, which three pieces don't divide, so it
    // becomes a single piece. The belts' 5,000 splits evenly and keeps its two pieces.
    EXPECT_EQ(items[0], (SaleItem{blouses, "Blusa (3 pzas)", 1, 599'900}));
    EXPECT_EQ(std::pair(items[1].qty, items[1].price), std::pair(std::int64_t{2}, Cents{2'500}));
    // `COUNT(category_id)` skips nulls: the belt line, put aside without a category, has one on
    // the ticket.
    EXPECT_EQ(number("SELECT COUNT(category_id) FROM sale_items"), 2);
    EXPECT_EQ(stock(), 7);
    // The cash deposit of 100,000 and the last 50. The card payment isn't in the drawer, and
    // delivery adds nothing.
    EXPECT_EQ(drawer(), 100'050);
    EXPECT_EQ(get_wallet_balance(db, marta), 10'000);

    const std::string_view closed = "Ese apartado ya no está activo.";
    EXPECT_EQ(message(deliver_layaway(db, ana, shift, id)), closed);
    EXPECT_EQ(message(cancel_layaway(db, rosa, shift, id, true)), closed);
    EXPECT_EQ(pay(id, 1), closed);
    EXPECT_EQ(audited("apartado"), Texts{"Apartado 1: $6,049.00, anticipo $1,000.00"});
    EXPECT_EQ(audited("entrega_apartado"), Texts{"Apartado 1 → ticket 1"});
}

TEST_F(LibroDeApartados, ARefusedOneLeavesNoTrace)
{
    // Taken after the fixture has saved its category, so any row written by a refused attempt
    // would show.
    const auto changes = db.total_changes();
    const auto refusal = [&](const User& user, Id in_shift, Id customer, std::string_view due, Cents deposit) {
        return message(create_layaway(db, user, in_shift, customer, cart, due, deposit, "efectivo"));
    };
    // The due date and the deposit are good here, so only the discounts in the cart can cause the
    // refusal.
    EXPECT_EQ(refusal(ana, shift, marta, "2026-04-01", 0),
              "No tienes permiso para dar descuentos. Pide autorización a administración.");
    EXPECT_EQ(refusal(rosa, shift, marta, "2026-04-01", 604'901), "El anticipo no puede ser mayor al total.");
    // Yesterday, a day that doesn't exist, a day with a time after it, and nothing at all.
    for (const char* due : {"2026-03-04", "2027-02-30", "2026-04-01 10:00:00", ""})
        EXPECT_EQ(refusal(rosa, shift, marta, due, 0), "La fecha límite no es válida.") << due;
    EXPECT_EQ(refusal(rosa, shift + 1, marta, "2026-04-01", 0), shift_is_closed);
    EXPECT_EQ(refusal(rosa, shift, 99, "2026-04-01", 0), "No se encontró el cliente.");
    EXPECT_FALSE(create_layaway(db, rosa, shift, marta, {}, "2026-04-01", 0, "efectivo"));
    EXPECT_EQ(db.total_changes(), changes);
}

TEST_F(LibroDeApartados, ADiscountAboveTheFirstLineStillAddsUpOnTheTicket)
{
    // The first line is worth 1,000 and takes the whole discount of 5,000: -4,000, or -2,000 for
    // each of its two pieces. With the other line's 200,000 that makes 196,000, paid in full by
    // the deposit.
    const Id id = put_aside({{{std::nullopt, "Moño", 2, 500}, {blouses, "Blusa", 1, 200'000}}, 5'000}, 196'000);
    const auto items = require_sale(db, deliver_layaway(db, ana, shift, id).value()).value().items;
    EXPECT_EQ(items.at(0).price, -2'000);
    EXPECT_EQ(lines_amount(items), 196'000);
}

TEST_F(LibroDeApartados, AnImportedOneCountsWhatWasPaidAndMakesNoCategories)
{
    const Id id = put_aside(garment_of(9'000), 0);
    // More than the total of 9,000, so what remains isn't above zero and delivery goes through.
    // The amount is no movement, as the empty list shows.
    ASSERT_TRUE(db.run("UPDATE layaways SET imported_paid=9500, import_ref='T-77'"));
    EXPECT_TRUE(list_layaway_movements(db, id)->empty());
    ASSERT_TRUE(deliver_layaway(db, ana, shift, id));
    EXPECT_EQ(number("SELECT SUM(price) FROM sale_items WHERE category_id IS NULL"), 9'000);
    // The fixture's own category and no other.
    EXPECT_EQ(number("SELECT COUNT(*) FROM categories"), 1);
}

TEST_F(LibroDeApartados, ARefundIsAllThatWasPaidInCashThatIsThere)
{
    const Id id = put_aside(cart, 10'000);
    ASSERT_EQ(pay(id, 5'000, "tarjeta"), "");
    // The drawer now holds 10,000 + 4,999, one cent short of the 15,000 paid on the first layaway,
    // a third of it by card.
    const Id forfeited = put_aside(cart, 4'999);
    EXPECT_EQ(cancel_layaway(db, ana, shift, id, false).error().kind, AppError::Kind::Forbidden);
    EXPECT_EQ(message(cancel_layaway(db, rosa, shift, id, true)),
              "No hay suficiente efectivo en caja para devolver $150.00.");
    EXPECT_EQ(stock(), 4);

    // This cent makes the refund possible. Cancelling without one leaves the 5,000 of the
    // forfeited layaway in the drawer.
    ASSERT_EQ(pay(forfeited, 1), "");
    ASSERT_TRUE(cancel_layaway(db, rosa, shift, forfeited, false));
    EXPECT_EQ(drawer(), 15'000);
    ASSERT_TRUE(cancel_layaway(db, rosa, shift, id, true));
    EXPECT_EQ(drawer(), 0);
    EXPECT_EQ(stock(), 10);
    // Still what was paid in, though all of it has gone back.
    EXPECT_EQ(require_layaway(db, id)->paid, 15'000);
    EXPECT_EQ(alerts, (Texts{"Apartado cancelado · Rosa: Apartado 2",
                             "Apartado cancelado · Rosa: Apartado 1 con devolución"}));
}

TEST_F(LibroDeApartados, DeletingRestocksOnlyAnActiveOneAndMendsPastCuts)
{
    // Ticket 1 shares its number with the first layaway, and must stay.
    ASSERT_TRUE(register_simple_sale(db, ana, shift, garment_of(700), 700, 0));
    // These become layaways 1, 2 and 3; the third is paid in full, so it can be delivered below.
    const Id active = put_aside(cart, 10'000);
    const Id cancelled = put_aside(cart, 20'000);
    const Id delivered = put_aside(cart, 604'900);
    ASSERT_TRUE(cancel_layaway(db, rosa, shift, cancelled, true));
    ASSERT_TRUE(deliver_layaway(db, ana, shift, delivered));
    // Deletion has to work on a closed shift and correct the cash that its cut expected.
    ASSERT_TRUE(close_shift(db, rosa, "123456", {.shift_id = shift, .counted = drawer()}));

    EXPECT_EQ(delete_layaway(db, ana, active).error().kind, AppError::Kind::Forbidden);
    EXPECT_EQ(message(delete_layaway(db, rosa, 99)), "No se encontró el apartado.");
    for (const Id id : {active, cancelled, delivered})
        ASSERT_TRUE(delete_layaway(db, rosa, id));

    // Nine of the ten pieces were put aside. Cancelling returned three, deleting the active one
    // three more; the delivered three are gone for good.
    EXPECT_EQ(stock(), 7);
    // Only the plain sale's cash is left once the layaways' movements are deleted.
    EXPECT_EQ(get_shift(db, shift).value()->expected_cash, 700);
    for (const std::string table : {"layaways", "layaway_items", "wallet"})
        EXPECT_EQ(number("SELECT COUNT(*) FROM " + table), 0) << table;
    for (const std::string table : {"sales", "sale_items", "movements"})
        EXPECT_EQ(number("SELECT COUNT(*) FROM " + table), 1) << table;
    EXPECT_EQ(list_trash(db, 1)->at(0).label, "Apartado 3 · Marta · $6,049.00");
    EXPECT_EQ(alerts.back(), "Apartado borrado · Rosa: Apartado 3 de Marta ($6,049.00)");
}

TEST_F(LibroDeApartados, FoundByStateNameAndNumber)
{
    using enum LayawayFilter;
    // Layaways 1 to 4, all paid in full. The first is due a day later than the others, to test the
    // edge of "overdue".
    for (const char* due : {"2026-03-06", "2026-03-05", "2026-03-05", "2026-03-05"})
        put_aside(garment_of(1'000), 1'000, due);
    const Id olga = import_customer("Olga");
    ASSERT_TRUE(create_layaway(db, ana, shift, olga, garment_of(1'000), "2026-04-01", 0, "efectivo"));
    ASSERT_TRUE(deliver_layaway(db, ana, shift, 3));
    ASSERT_TRUE(cancel_layaway(db, rosa, shift, 4, false));
    // Layaway 1 is now due today and isn't overdue. Layaways 2, 3 and 4 were due yesterday, but
    // only 2 is still active.
    go_to_day(6);

    EXPECT_EQ(listed(Active), (Ids{1, 2, 5}));
    EXPECT_EQ(listed(Overdue), Ids{2});
    EXPECT_EQ(listed(Delivered), Ids{3});
    EXPECT_EQ(listed(Cancelled), Ids{4});
    EXPECT_EQ(listed(All, " a-2 "), Ids{2});
    EXPECT_EQ(listed(All, "olg"), Ids{5});
    EXPECT_EQ(listed(Active, "614123"), (Ids{1, 2}));
    EXPECT_EQ(listed(All, "", marta), (Ids{4, 3, 2, 1}));

    const auto all = list_layaways(db, "", All, std::nullopt).value();
    Texts words;
    for (const Layaway& layaway : all)
        words.emplace_back(get_layaway_status_label(layaway));
    EXPECT_EQ(words, (Texts{"Activo", "Cancelado", "Entregado", "Vencido", "Activo"}));

    using Groups = std::vector<LayawayGroup>;
    const LayawayGroup of_olga{olga, "Olga", 1, 1'000, 1'000, "2026-04-01", false, 5, "activo"};
    // Nothing remains, as the active ones are paid in full. The first of the group is 4, the
    // newest, and its status is cancelled; `has_overdue` comes from 2.
    const LayawayGroup of_marta{marta, "Marta", 4, 4'000, 0, "2026-03-05", true, 4, "cancelado"};
    EXPECT_EQ(group_layaways_by_customer(db, "", All), (Groups{of_olga, of_marta}));
    EXPECT_EQ(summarize_layaways_status(of_marta), "Vencido");
    EXPECT_EQ(group_layaways_by_customer(db, "", Active)->front().first_id, 1);
    // The group holds only the layaway that was searched for, so the overdue one no longer colours
    // its status.
    const Groups found = group_layaways_by_customer(db, "A-4", All).value();
    ASSERT_EQ(found.size(), 1u);
    EXPECT_EQ(found[0].count, 1);
    EXPECT_EQ(summarize_layaways_status(found[0]), "Cancelado");
}

TEST_F(LibroDeApartados, AThousandForgottenOnesHideNone)
{
    // Written straight into the table, since `create_layaway` refuses a due date in the past.
    ASSERT_TRUE(db.run("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<1100)"
                       " INSERT INTO layaways(customer_id,user_id,created_at,due_date,total)"
                       " SELECT ?1,1,'2020-01-01 10:00:00','2020-02-01',1000 FROM n",
                       marta));
    const Id due_tomorrow = put_aside(cart, 0, "2026-03-06");
    // Active ones come oldest first, so any limit on the list would drop this one before the
    // others.
    EXPECT_EQ(listed(LayawayFilter::Active).back(), due_tomorrow);
    EXPECT_EQ(build_receivables(db)->layaway_rest, 1'100 * 1'000 + 604'900);
}

} // namespace
} // namespace tendora
