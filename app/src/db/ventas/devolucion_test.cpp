/*
 * Tests how pieces of an earlier ticket pay for part of a new one. The first test checks the sums
 * of check_returned_pieces without a database; the others sell a ticket, hand back pieces of it
 * and charge the exchange through register_cash_sale. They then compare tickets, stock, movements
 * and audit entries, or the text of the refusal. The amounts build on a blouse at 10000 and a
 * skirt at 25000.
 */
#include "db/ventas/ventas_test.h"

namespace tendora {
namespace {

using Exchanges = LedgerTest;
using Pieces = std::vector<ReturnedPiece>;

// The credit is the old net less the net of what is kept, so a rounded discount leaves no cent
// over. In the first case 3 blouses less 1000 come to 29000; the two that stay keep 666 of the
// discount and are worth 19334, which leaves 9666.
TEST(ReturnedPieces, AreWorthWhatWasPaidForThem)
{
    struct Case {
        Cart sold;
        Pieces back;
        Cart kept;
        Cents credit;
    };
    // With 999 pieces at the highest amount, gross and discount are both near 10^12, so
    // multiplying one by the other before dividing would not fit in 64 bits.
    const SaleItem coats{1, "Abrigo", 999, highest_amount, 0};
    const Case cases[] = {
        {{{blouses(3, 1000)}}, {{0, 1}}, {{blouses(2, 666)}}, 9666},
        {{{blouses(5)}, 5000}, {{0, 1}, {0, 0}, {0, 1}}, {{blouses(3)}, 3000}, 18000},
        {{{blouses(1, 100), skirts(1)}, 900}, {{1, 1}, {0, 1}}, {{blouses(0), skirts(0)}}, 34000},
        {{{blouses(2, 20000)}}, {{0, 1}}, {{blouses(1, 10000)}}, 0},
        {{{coats, coats}, 2 * 998'000'000'000},
         {{1, 999}},
         {{coats, {1, "Abrigo", 0, highest_amount, 0}}, 998'000'000'000},
         999'999'001},
    };
    for (const auto& [sold, back, kept, credit] : cases) {
        const auto after = check_returned_pieces(sold.items, sold.discount, cart_total(sold).net, back).value();
        EXPECT_EQ((Cart{after.lines, after.discount}), kept) << format_draft(sold);
        EXPECT_EQ(after.credit, credit) << format_draft(sold);
    }
}

TEST_F(Exchanges, ShrinkTheOldTicketAndPayPartOfTheNewOne)
{
    // The ticket comes to 20000 - 4000 + 50000 = 66000. One blouse and one skirt stay, worth 10000
    // - 2000 + 25000 = 33000, and the other 33000 become the credit.
    const Id old = sell({{blouses(2, 4000), skirts(1), skirts(1)}}, {.cash = 66000});
    const Pieces back{{0, 1}, {1, 1}};
    const ExchangeReturn offer = offer_exchange(db, old, back).value();
    EXPECT_EQ(offer.credit, 33000);

    // Four blouses cost 40000, so 7000 are due after the credit and 10000 in cash gives 3000 back.
    // Only those 7000 count as a cash movement and for the wallet.
    const auto sold = register_cash_sale(db, rosa, shift, {{blouses(4)}},
                                         {.cash = 10000, .customer_id = marta, .exchange = offer});
    EXPECT_EQ(sold, (CashSaleResult{.sale_id = 2, .change = 3000, .exchange_credit = 33000}));
    EXPECT_EQ(ticket(old).items, (std::vector{blouses(1, 2000), skirts(1)}));
    EXPECT_EQ(ticket(old).sale.total, 33000);
    EXPECT_EQ(ticket(2).sale.credit_used, 33000);
    EXPECT_EQ(stock(), (Texts{"Blusa 15", "Falda 19"}));
    EXPECT_EQ(movements(), (Texts{"venta efectivo 66000", "venta efectivo 7000"}));
    EXPECT_EQ(get_wallet_progress(db, marta), 7000);
    EXPECT_EQ(audited("cambio"), Texts{"Ticket 1 → ticket 2: saldo a favor $330.00"});
}

TEST_F(Exchanges, ThatAreRefusedLeaveTheOldTicketWhole)
{
    const Id old = sell({{blouses(2)}}, {.card = 20000});
    const Id cancelled = sell({{blouses(1)}}, {.card = 10000});
    ASSERT_TRUE(cancel_sale(db, rosa, shift, cancelled, "Error"));
    const Id on_credit = register_credit_sale(db, rosa, shift, {{blouses(1)}}, {marta}).value();

    const std::string not_current = "Solo se hacen cambios de ventas de contado vigentes.";
    // The rows built by hand carry no credit, date or lines and still get their own messages, so
    // these checks come before the comparison with the offer. Quantities of one line are added up:
    // 2 and 1 are refused together, though either alone would fit.
    const std::pair<ExchangeReturn, std::string> cases[] = {
        {{{{0, 1}}, 99}, "No se encontró el ticket 99."},
        {{{{0, 1}}, cancelled}, not_current},
        {{{{0, 1}}, on_credit}, not_current},
        {{{{-1, 1}}, old}, "Esa prenda no está en el ticket."},
        {{{{1, 0}}, old}, "Esa prenda no está en el ticket."},
        {{{{0, 2}, {0, 1}}, old}, "No puedes regresar más piezas de las que se vendieron."},
        {{{{0, -1}}, old}, "Elige las prendas que se van a cambiar."},
        {offer_exchange(db, old, {{0, 2}}).value(),
         "En un cambio no se devuelve dinero: agrega prendas por al menos $200.00."},
    };
    for (const auto& [exchange, expected] : cases)
        EXPECT_EQ(
            refusal([&] { return register_cash_sale(db, rosa, shift, {{blouses(1)}}, {.exchange = exchange}); }),
            expected);
}

TEST_F(Exchanges, GoThroughOnlyAsTheyWereOffered)
{
    const Id old = sell({{blouses(1)}}, {.card = 10000});
    const ExchangeReturn offer = offer_exchange(db, old, {{0, 1}}).value();
    const auto charge = [&] {
        // The cash covers the three skirts even without the credit, so a refusal cannot be about
        // money.
        return register_cash_sale(db, rosa, shift, {{skirts(3)}}, {.cash = 75000, .exchange = offer});
    };
    const std::string changed =
        "El ticket 1 cambió desde que elegiste las prendas. Cancela el cambio y empiézalo otra vez en Tickets.";
    ASSERT_TRUE(delete_ticket(db, rosa, old));
    ASSERT_EQ(sell({{skirts(2)}}, {.card = 50000}), old);
    EXPECT_EQ(refusal(charge), changed);

    // This time the new ticket has the same number, lines and total as the offered one; only its
    // time of sale gives it away.
    ASSERT_TRUE(delete_ticket(db, rosa, old));
    set_clock(5, 10);
    ASSERT_EQ(sell({{blouses(1)}}, {.card = 10000}), old);
    EXPECT_EQ(refusal(charge), changed);
}

TEST_F(Exchanges, AnApprovalCoversTheTakeBackAndNothingElse)
{
    const Id old = sell({{blouses(2)}}, {.cash = 20000});
    // Makes a fresh offer at each call, since an exchange that went through has changed the
    // ticket. Two of them succeed here, hence the two blouses.
    const auto allowed_by = [&](std::optional<User> approver) {
        ExchangeReturn offer = offer_exchange(db, old, {{0, 1}}).value();
        offer.approver = std::move(approver);
        return offer;
    };
    const auto exchange = [&](std::optional<User> approver, Cents discount) {
        return register_cash_sale(db, ana, shift, {{skirts(1)}, discount},
                                  {.cash = 15000, .exchange = allowed_by(approver)});
    };
    EXPECT_EQ(refusal([&] { return exchange(std::nullopt, 0); }),
              "No tienes permiso para cancelar ventas o hacer cambios. Pide autorización a administración.");
    EXPECT_EQ(refusal([&] { return exchange(rosa, 100); }),
              "No tienes permiso para dar descuentos. Pide autorización a administración.");
    EXPECT_EQ(ticket(exchange(rosa, 0).value().sale_id).sale.cashier_name, "Ana");

    // The approver passed in still holds the role from before, so the refusal shows that the role
    // is read again from the database.
    ASSERT_TRUE(db.run("UPDATE users SET role='empleada'"));
    EXPECT_EQ(refusal([&] { return exchange(rosa, 0); }), "Quien autorizó ya no es de administración.");
    ASSERT_TRUE(set_setting(db, "perm_cancel", "1"));
    EXPECT_TRUE(exchange(std::nullopt, 0));
}

} // namespace
} // namespace tendora
