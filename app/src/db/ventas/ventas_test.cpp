/*
 * Runs cash sales, credit sales and ticket lists through the ledger and compares what they leave
 * in tickets, stock, movements, wallet, audit and alerts. The three suite names stand for one
 * fixture, so each test starts from the same shop, with 20 blouses and 20 skirts. Amounts are in
 * cents. Expected ticket numbers follow the order of sales within a test, so a sale added in the
 * middle shifts the later ones.
 */
#include "db/ventas/ventas_test.h"

#include "db/clientes/creditos.h"

#include <fmt/format.h>

#include <limits>

namespace tendora {
namespace {

using CashSales = LedgerTest;
using CreditSales = LedgerTest;
using TicketLists = LedgerTest;

TEST_F(CashSales, PaidInEveryWayAtOnce)
{
    // Blouses come to 30000 - 1000 and the skirt to 25000; the cart's own 2000 off makes 52000.
    // Card, transfer and wallet cover 16000, so 36000 is due in cash and 14000 of the 50000 goes
    // back.
    const Cart cart{{blouses(3, 1000), skirts(1)}, 2000};
    const auto sold =
        register_cash_sale(db, rosa, shift, cart,
                           {.cash = 50000, .card = 7000, .transfer = 5000, .customer_id = marta, .wallet = 4000});
    EXPECT_EQ(sold, (CashSaleResult{.sale_id = 1, .change = 14000}));

    const Sale expected{.id = 1,
                        .created_at = "2026-03-05 09:00:00",
                        .cashier_name = "Rosa",
                        .customer_name = "Marta",
                        .kind = "contado",
                        .total = 52000,
                        .cash = 50000,
                        .card = 7000,
                        .change_given = 14000,
                        .discount = 2000,
                        .status = "ok",
                        .customer_id = marta,
                        .transfer = 5000,
                        .wallet_used = 4000};
    EXPECT_EQ(ticket(1), (SaleDetail{expected, cart.items}));
    EXPECT_EQ(movements(), (Texts{"venta efectivo 36000", "venta tarjeta 7000", "venta transferencia 5000"}));
    EXPECT_EQ(stock(), (Texts{"Blusa 17", "Falda 19"}));
    EXPECT_EQ(wallet(), 6000);
    // What the wallet itself paid does not count: 52000 - 4000.
    EXPECT_EQ(get_wallet_progress(db, marta), 48000);
    // Line and cart discounts are told as one sum, 1000 + 2000.
    EXPECT_EQ(audited("descuento"), Texts{"Ticket 1: $30.00"});
    EXPECT_EQ(alerts, Texts{});
}

TEST_F(CashSales, ThatAreRefusedLeaveNoTrace)
{
    // Two of these overflow when added, so the sum of card and transfer must be refused and not
    // wrap round to a small one.
    constexpr Cents most = std::numeric_limits<Cents>::max();
    const std::string needs_customer = "El monedero solo se usa con un cliente registrado.";
    const std::string card_too_high = "Lo cobrado con tarjeta o transferencia no puede ser mayor al total.";
    const std::pair<CashPayment, std::string> cases[] = {
        {{.cash = 50000, .wallet = 1}, needs_customer},
        {{.cash = 50000, .customer_id = marta, .wallet = -1}, needs_customer},
        {{.cash = 50000, .transfer = -1}, "Las cantidades no pueden ser negativas."},
        {{.customer_id = marta, .wallet = 30001}, "Lo pagado con monedero no puede ser mayor al total."},
        {{.card = 20000, .transfer = 5001, .customer_id = marta, .wallet = 5000}, card_too_high},
        {{.card = most, .transfer = most}, card_too_high},
        {{.cash = 10000, .card = 19999}, "Falta dinero: $0.01."},
        {{.cash = 50000, .customer_id = marta, .wallet = 10001}, "El monedero solo tiene $100.00."},
    };
    // The total is 30000, and the bounds are missed by one cent: 20000 + 5001 + 5000 is 30001,
    // while 10000 + 19999 is 29999.
    const Cart cart{{blouses(2), new_cart_line(std::nullopt, "Gorra", 10000)}};
    for (const auto& [payment, expected] : cases)
        EXPECT_EQ(refusal([&] { return register_cash_sale(db, ana, shift, cart, payment); }), expected);

    EXPECT_EQ(refusal([&] { return register_simple_sale(db, ana, shift, {}, 0, 0); }),
              "Agrega al menos una pieza.");
    // The fixture's `shift` is already the new, open one here, so the sale below must name the old
    // id to be refused.
    const Id closed = change_shift(0);
    EXPECT_EQ(refusal([&] { return register_simple_sale(db, ana, closed, cart, 30000, 0); }), shift_is_closed);
}

TEST_F(CashSales, OfAPhoneAreMadeOnceForEachKey)
{
    const CashPayment payment{.card = 10000, .customer_id = marta, .repeat = {"llave", "pedido"}};
    const Id first = sell({{blouses(1)}}, payment);
    // The key alone makes this fail; the stock of 19 below shows that one blouse left, not two.
    EXPECT_FALSE(register_cash_sale(db, rosa, shift, {{blouses(1)}}, payment)) << "by two servers at once";
    EXPECT_EQ(stock(), (Texts{"Blusa 19", "Falda 20"}));
    EXPECT_EQ(write_json(find_sale_by_repeat_key(db, "llave").value().value()),
              fmt::format(R"({{"ticket":{},"total":10000,"cliente":1,"pedido":"pedido"}})", first));
}

TEST_F(CashSales, DiscountsNeedTheRightAndBigOnesAreTold)
{
    const auto discount = [&](Cents amount) {
        return register_simple_sale(db, ana, shift, {{blouses(1, amount)}}, 10000, 0);
    };
    EXPECT_EQ(refusal([&] { return discount(1); }),
              "No tienes permiso para dar descuentos. Pide autorización a administración.");

    ASSERT_TRUE(set_setting(db, "perm_discounts", "1"));
    // A blouse costs 10000, so 1000 is just 10 % and is not told. A limit that is no number counts
    // as 10, so 1001 is told. With -1 even 90 % goes untold, and 10000 is 100 %, above 99.
    const std::pair<std::string_view, Cents> sales[] = {{"10", 1000}, {"diez", 1001}, {"-1", 9000}, {"99", 10000}};
    for (const auto& [limit, amount] : sales) {
        ASSERT_TRUE(set_setting(db, "max_discount_pct", limit));
        ASSERT_TRUE(discount(amount));
    }
    EXPECT_EQ(audited("descuento_grande"),
              (Texts{"Ticket 2: $10.01 de $100.00 (tope 10 %)", "Ticket 4: $100.00 de $100.00 (tope 99 %)"}));
    EXPECT_EQ(alerts.size(), 2u);
    EXPECT_EQ(movements().size(), 3u); // what is given away moves no money
}

TEST_F(CashSales, FreePricesGatherInAutomaticCategories)
{
    const auto piece = [](std::string name, Cents price) { return new_cart_line(std::nullopt, name, price); };
    // Name and price together choose the category, whatever the outer spaces and letter case: the
    // first two share 3, and the same name at 6000 gets 4.
    sell({{piece(" Gorra ", 5000), piece("GORRA", 5000), piece("Gorra", 6000), piece("pRenda", 9950)}},
         {.cash = 50000});
    // This Blusa has the name and price of category 1 but was entered without a category, so it
    // gets 6 and the stock of 1 stays at 20.
    sell({{piece("gorra", 5000), piece("Blusa", 10000)}}, {.cash = 50000});

    EXPECT_EQ(column("SELECT category_id||' '||description FROM sale_items ORDER BY id"),
              (Texts{"3 Gorra", "3 GORRA", "4 Gorra", "5 pRenda", "3 gorra", "6 Blusa"}));
    EXPECT_EQ(stock(), (Texts{"Blusa 20", "Falda 20", "Gorra 0", "Gorra 0", "Prenda $99.50 0", "Blusa 0"}));
    EXPECT_EQ(db.value<int>("SELECT COUNT(*) FROM categories WHERE auto=1 AND active=0"), 4);
}

TEST_F(CreditSales, RaiseTheDebtByWhatIsNotPaidAtOnce)
{
    EXPECT_EQ(register_credit_sale(db, ana, shift, {{skirts(2)}}, {marta, 10000, "transferencia"}), 1);
    EXPECT_EQ(register_credit_sale(db, rosa, shift, {{blouses(1)}, 500}, {marta}), 2);

    const Sale sale = ticket(1).sale;
    EXPECT_EQ(std::tuple(sale.kind, sale.total, sale.cash, sale.transfer), std::tuple("credito", 50000, 0, 10000));
    // Ticket 1 leaves 50000 - 10000 owed and ticket 2 adds 10000 - 500.
    EXPECT_EQ(get_customer_credit_balance(db, marta), 49500);
    EXPECT_EQ(movements(), Texts{"abono_credito transferencia 10000 Pago inicial"});
    // Credit counts towards the wallet only by what was paid, here the initial 10000.
    EXPECT_EQ(get_wallet_progress(db, marta), 10000);
    EXPECT_EQ(stock(), (Texts{"Blusa 19", "Falda 18"}));
    EXPECT_EQ(audited("venta_credito"), (Texts{"Ticket 1: $500.00 a Marta", "Ticket 2: $95.00 a Marta"}));
}

TEST_F(CreditSales, PassTheLimitOnlyWhenAnAdministratorSaysSo)
{
    // Marta now owes 80000 of her 100000, so the cart of 30000 needs 10000 down: with 9999 she
    // would owe 100001.
    ASSERT_TRUE(register_credit_sale(db, ana, shift, {{blouses(8)}}, {marta}));
    const Cart cart{{blouses(3)}};
    const std::string over_limit = "La compra pasa el límite de crédito ($1,000.00).";
    const std::string too_much = "El pago inicial no puede ser mayor al total.";
    const std::tuple<User, CreditTerms, std::string> cases[] = {
        {ana, {marta, 0, "cheque"}, "Forma de pago no válida."},
        {ana, {marta, 30001}, too_much},
        {ana, {marta, -1}, too_much},
        {ana, {99}, "No se encontró el cliente."},
        {rosa, {marta, 9999}, over_limit},
        {ana,
         {marta, 9999, "efectivo", true},
         "No tienes permiso para pasar o cambiar el límite de crédito. Pide autorización a administración."},
    };
    for (const auto& [user, terms, expected] : cases)
        EXPECT_EQ(refusal([&] { return register_credit_sale(db, user, shift, cart, terms); }), expected);
    // With 20000 down the limit is not reached, so it is the cent of discount that ana is refused.
    EXPECT_FALSE(register_credit_sale(db, ana, shift, {cart.items, 1}, {marta, 20000})); // a discount

    EXPECT_TRUE(register_credit_sale(db, ana, shift, cart, {marta, 10000}));
    EXPECT_TRUE(register_credit_sale(db, rosa, shift, cart, {marta, 0, "efectivo", true}));
    // A limit of 0 means none: the next sale passes for ana though 130000 is already owed.
    ASSERT_TRUE(set_credit_limit(db, rosa, marta, 0));
    EXPECT_TRUE(register_credit_sale(db, ana, shift, cart, {marta}));
}

TEST_F(TicketLists, HoldWholeDaysNewestFirst)
{
    // Tickets 1 and 4 lie one second outside the two days asked for, 2 and 3 on their first and
    // last second.
    for (const DateTime moment : {DateTime{{2026, 3, 5}, 23, 59, 59}, DateTime{{2026, 3, 6}},
                                  DateTime{{2026, 3, 7}, 23, 59, 59}, DateTime{{2026, 3, 8}}}) {
        set_clock_for_tests(moment);
        sell({{blouses(1)}}, {.card = 10000});
    }
    using Sales = std::vector<Sale>;
    EXPECT_EQ(list_sales(db, "2026-03-06", "2026-03-07"), (Sales{ticket(3).sale, ticket(2).sale}));
    EXPECT_EQ(list_latest_sales(db, 2), (Sales{ticket(4).sale, ticket(3).sale}));
    EXPECT_EQ(get_sale_detail(db, 5).value(), std::nullopt);
}

} // namespace
} // namespace tendora
