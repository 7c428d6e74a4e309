/*
 * Runs cancellations and deletions against a test ledger and compares what is left in the shifts,
 * the stock, the wallet, the audit log and the recycle bin. `change_shift` closes the open shift,
 * returns its id and opens the next one with the given cash, so `shift` means another shift after
 * each call. Cancelling books the refund in the shift that is open, while deleting takes the
 * ticket's rows out of the shifts they lie in, closed ones too. The order of calls in a test fixes
 * the ticket and shift numbers that its expected texts name. The sums rest on a blouse at 10000
 * cents and a skirt at 25000.
 */
#include "db/apartados/apartados.h"
#include "db/clientes/creditos.h"
#include "db/papelera/restaurar.h"
#include "db/ventas/ventas_test.h"

namespace tendora {
namespace {

using Cancellations = LedgerTest;

class LedgerDeletions : public LedgerTest {
protected:
    // One skirt for marta with a cash deposit in the open shift. What comes back is the layaway's
    // id, which is counted apart from the tickets'.
    Id lay_away(Cents deposit)
    {
        return create_layaway(db, ana, shift, marta, {{skirts(1)}}, "2026-04-05", deposit, "efectivo").value();
    }
    // The shift has to exist: a deleted one has no row to read the cash from.
    std::optional<Cents> stored_cash(Id id) { return get_shift(db, id).value()->expected_cash; }
    Texts bin() { return column("SELECT kind||': '||label FROM trash ORDER BY id"); }
    Texts rows_in_bin()
    {
        // A row in the bin is spread over one `trash_rows` entry per column, so counting the `id`
        // entries counts each row once.
        return column("SELECT tbl||' '||COUNT(*) FROM trash_rows WHERE col='id' GROUP BY tbl ORDER BY tbl");
    }
};

TEST_F(Cancellations, GiveTheMoneyBackTheWayItCameFromTheShiftThatIsOpen)
{
    // The total is 3 × 10000 + 25000 = 55000. Card, transfer and wallet cover 16000 of it, so
    // 39000 stays in the drawer and 11000 of the 50000 goes back as change. The refund must be
    // those 39000, not the 50000 handed over.
    const Id id = sell({{blouses(3), skirts(1)}},
                       {.cash = 50000, .card = 7000, .transfer = 5000, .customer_id = marta, .wallet = 4000});
    change_shift(39000);
    alerts.clear();

    EXPECT_EQ(cancel_sale(db, rosa, shift, id, " No le quedó "), (Refund{39000, 7000, 5000, 4000}));
    const Sale sale = ticket(id).sale;
    EXPECT_EQ(std::tuple(sale.status, sale.cancel_reason, sale.canceller_name),
              std::tuple("cancelada", "No le quedó", "Rosa"));
    // The new shift opened with 39000 and paid out exactly that, hence 0. Card and transfer go
    // below zero because their money came in during the earlier shift.
    const CashSummary summary = get_shift_summary(db, shift).value();
    EXPECT_EQ(std::tuple(expected_cash(summary), card_total(summary), transfer_total(summary)),
              std::tuple(0, -7000, -5000));
    EXPECT_EQ(movements().back(), "cancelacion transferencia 5000 No le quedó");
    EXPECT_EQ(stock(), (Texts{"Blusa 20", "Falda 20"}));
    EXPECT_EQ(wallet(), 10000);
    EXPECT_EQ(get_wallet_progress(db, marta), 0);
    EXPECT_EQ(audited("cancelacion"), Texts{"Ticket 1 ($550.00): No le quedó"});
    EXPECT_EQ(alerts.size(), 1u);
}

TEST_F(Cancellations, ThatAreRefusedChangeNothing)
{
    const Id in_cash = sell({{blouses(3)}}, {.cash = 50000});
    const Id by_card = sell({{blouses(1)}}, {.card = 10000});
    const Id on_credit = register_credit_sale(db, ana, shift, {{blouses(1)}}, {marta}).value();
    // One cent less than the 30000 that `in_cash` would take out of the drawer.
    const Id closed = change_shift(29999);
    const auto refused = [&](const User& user, Id in_shift, Id id, std::string_view reason) {
        return refusal([&] { return cancel_sale(db, user, in_shift, id, reason); });
    };
    EXPECT_EQ(refused(ana, shift, by_card, "Error"),
              "No tienes permiso para cancelar ventas o hacer cambios. Pide autorización a administración.");
    EXPECT_EQ(refused(rosa, shift, by_card, "  "), "Escribe el motivo de la cancelación.");
    EXPECT_EQ(refused(rosa, closed, by_card, "Error"), shift_is_closed);
    EXPECT_EQ(refused(rosa, shift, 99, "Error"), "No se encontró el ticket 99.");
    EXPECT_EQ(refused(rosa, shift, on_credit, "Error"),
              "Solo se cancelan ventas de contado. Los créditos y apartados se ajustan en su pantalla.");
    EXPECT_EQ(refused(rosa, shift, in_cash, "Error"), "No hay suficiente efectivo en caja para devolver $300.00.");

    // With this setting ana may cancel as well, so her second try gets past the permission and is
    // refused for the ticket's state.
    ASSERT_TRUE(set_setting(db, "perm_cancel", "1"));
    EXPECT_TRUE(cancel_sale(db, ana, shift, by_card, "Error"));
    EXPECT_EQ(refused(ana, shift, by_card, "Error"), "Ese ticket ya estaba cancelado.");
    // The drawer is still a cent short for this ticket, yet the answer is now about the day: the
    // date is checked before the cash.
    set_clock(6, 0);
    EXPECT_EQ(refused(rosa, shift, in_cash, "Error"), "Solo se pueden cancelar o cambiar tickets del mismo día.");
}

TEST_F(Cancellations, FollowTheCorrectionsOfAPayment)
{
    // Of the 30000, 5000 go on the card and 25000 stay in the drawer, with 25000 given as change.
    const Id id = sell({{blouses(3)}}, {.cash = 50000, .card = 5000, .customer_id = marta});
    const Id in_cash = db.value<Id>("SELECT id FROM movements WHERE method='efectivo'").value();
    const auto payments = [&] {
        const Sale sale = ticket(id).sale;
        return std::array{sale.cash, sale.change_given, sale.card, sale.transfer};
    };
    // Lowering the movement from 25000 to 24000 takes the difference off the cash received (50000
    // to 49000) and leaves the change alone, so that cash less change equals the movement again.
    ASSERT_TRUE(modify_movement(db, rosa, in_cash, 24000, "efectivo", ""));
    EXPECT_EQ(payments(), (std::array<Cents, 4>{49000, 25000, 5000, 0}));

    ASSERT_TRUE(delete_movement(db, rosa, in_cash));
    EXPECT_EQ(payments(), (std::array<Cents, 4>{0, 0, 5000, 0}));
    // The bin knows just the movement's 24000, not how it was split. It returns as 24000 received
    // with no change.
    ASSERT_TRUE(restore_from_trash(db, rosa, 1));
    EXPECT_EQ(payments(), (std::array<Cents, 4>{24000, 0, 5000, 0}));

    ASSERT_TRUE(modify_movement(db, rosa, in_cash, 24000, "transferencia", ""));
    // The refund follows the payments as corrected: 29000 in all, by the corrected methods, not
    // the 30000 of the sale.
    EXPECT_EQ(cancel_sale(db, rosa, shift, id, "Error"), (Refund{.card = 5000, .transfer = 24000}));
    EXPECT_EQ(get_wallet_progress(db, marta), 0) << "also what the correction took off";
}

TEST_F(Cancellations, DoNotPayAgainWhatAnExchangeGaveBack)
{
    // The second blouse line is 10000 less a discount of 4000, so the ticket is 31000: 10000 from
    // the wallet and 21000 in cash.
    const Id old = sell({{skirts(1), blouses(1, 4000)}}, {.cash = 30000, .customer_id = marta, .wallet = 10000});
    const Id exchanged =
        sell({{blouses(3)}}, {.cash = 5000, .exchange = offer_exchange(db, old, {{0, 1}}).value()});

    // The exchange took the skirt's 25000 off the old ticket, leaving 6000. That remainder goes to
    // the wallet, which had paid 10000, and no cash moves.
    EXPECT_EQ(cancel_sale(db, rosa, shift, old, "Error"), (Refund{.wallet = 6000}));
    EXPECT_EQ(wallet(), 6000);
    EXPECT_EQ(cancel_sale(db, rosa, shift, exchanged, "Error"), (Refund{.cash = 5000}));
    // The drawer keeps the 21000 of the first sale. The 5000 paid on top of the exchange came in
    // and went out again, and the credit of 25000 is never paid out.
    EXPECT_EQ(expected_cash(get_shift_summary(db, shift).value()), 21000);
    EXPECT_EQ(stock(), (Texts{"Blusa 20", "Falda 20"}));
}

TEST_F(LedgerDeletions, OfATicketUndoAllThatItWroteAndNothingElse)
{
    ASSERT_EQ(lay_away(5000), 1); // its deposit refers to number 1, too
    const Id paid = sell({{blouses(2)}}, {.cash = 16000, .customer_id = marta, .wallet = 4000});
    const Id cancelled = sell({{blouses(1)}}, {.cash = 10000});
    const Id on_credit = register_credit_sale(db, ana, shift, {{blouses(1)}}, {marta, 3000}).value();
    const Id first = change_shift(50000);
    ASSERT_TRUE(cancel_sale(db, rosa, shift, cancelled, "Error"));
    const Id second = change_shift(0);

    // The right to cancel does not include deleting; ana is still refused below.
    ASSERT_TRUE(set_setting(db, "perm_cancel", "1"));
    EXPECT_EQ(refusal([&] { return delete_ticket(db, ana, paid); }),
              "No tienes permiso para cambiar la configuración. Pide autorización a administración.");
    EXPECT_EQ(refusal([&] { return delete_ticket(db, rosa, 99); }), "No se encontró el ticket 99.");
    for (const Id id : {paid, cancelled, on_credit})
        ASSERT_TRUE(delete_ticket(db, rosa, id));

    // The cancelled ticket had already put its blouse back, so deleting it must not add a second
    // one (20, not 21). The missing skirt is the one laid away.
    EXPECT_EQ(stock(), (Texts{"Blusa 20", "Falda 19"}));
    EXPECT_EQ(movements().size(), 1u);
    EXPECT_EQ(wallet(), 10000);
    EXPECT_EQ(get_customer_credit_balance(db, marta), 0);
    // Just the layaway's deposit is left in the first shift. The second had stored 50000 − 10000
    // for the refund and returns to its opening 50000, because the refund goes with its ticket.
    EXPECT_EQ(stored_cash(first), 5000);
    EXPECT_EQ(stored_cash(second), 50000);
    EXPECT_EQ(bin().back(), "ticket: Ticket 3 · Crédito · $100.00");
    EXPECT_EQ(rows_in_bin(), (Texts{"movements 4", "sale_items 3", "sales 3", "wallet 3"}));
    EXPECT_EQ(audited("borrar_ticket").front(), "Ticket 1 (Venta, $200.00)");
}

TEST_F(LedgerDeletions, OfADeliveryTakeTheWholeLayaway)
{
    // A deposit of 25000 pays the skirt in full, so it can be delivered at once.
    const Id delivery = deliver_layaway(db, ana, shift, lay_away(25000)).value();
    ASSERT_TRUE(delete_ticket(db, rosa, delivery));
    EXPECT_EQ(column("SELECT kind FROM trash"), Texts{"apartado"});
    EXPECT_EQ(get_layaway(db, 1).value(), std::nullopt);
    EXPECT_EQ(movements(), Texts{});
}

// Three shifts in a row, with the middle one deleted. Its layaways and tickets also have money in
// the shift before it and the shift after it, and both stored sums have to follow.
TEST_F(LedgerDeletions, OfAShiftReachItsMoneyInOtherShifts)
{
    const Id delivered_later = lay_away(25000);
    lay_away(1000);
    const Id before = change_shift(0);

    ASSERT_TRUE(deliver_layaway(db, ana, shift, delivered_later));
    const Id paid_later = lay_away(5000);
    const Id cancelled_later = sell({{blouses(1)}}, {.cash = 10000});
    sell({{blouses(2)}}, {.card = 20000});
    ASSERT_TRUE(withdraw_cash(db, rosa, shift, 2000, "Agua", {}));
    const Id doomed = change_shift(50000);

    ASSERT_TRUE(register_layaway_payment(db, ana, shift, paid_later, 7000, "efectivo"));
    ASSERT_TRUE(cancel_sale(db, rosa, shift, cancelled_later, "Error"));
    sell({{blouses(3)}}, {.cash = 30000});
    const Id after = change_shift(0);

    EXPECT_EQ(refusal([&] { return delete_shift(db, ana, doomed); }),
              "No tienes permiso para cambiar la configuración. Pide autorización a administración.");
    EXPECT_EQ(refusal([&] { return delete_shift(db, rosa, 99); }), "No se encontró el turno 99.");
    EXPECT_EQ(refusal([&] { return delete_shift(db, rosa, shift); }),
              "Ese turno sigue abierto; primero haz su corte.");
    ASSERT_TRUE(delete_shift(db, rosa, doomed));

    EXPECT_EQ(get_shift(db, doomed).value(), std::nullopt);
    // This shift took 25000 and 1000. The first deposit belongs to the layaway delivered in the
    // deleted shift and leaves with it.
    EXPECT_EQ(stored_cash(before), 1000);
    // Before the deletion it held 50000 + 7000 − 10000 + 30000 = 77000. The layaway payment and
    // the refund go, which leaves 50000 + 30000.
    EXPECT_EQ(stored_cash(after), 80000);
    EXPECT_EQ(movements().size(), 2u);
    EXPECT_EQ(stock(), (Texts{"Blusa 17", "Falda 18"})); // the skirt that was delivered is gone
    EXPECT_EQ(bin(), Texts{"corte: Corte del turno 2 · Ana · 05/03/2026 11:00"});
    // The seven movements are two deposits, the later payment of 7000, the cash sale and its
    // refund, the card sale and the withdrawal.
    EXPECT_EQ(rows_in_bin(), (Texts{"layaway_items 2", "layaways 2", "movements 7", "sale_items 3", "sales 3",
                                    "shifts 1", "wallet 1"}));
    EXPECT_EQ(audited("borrar_corte"), Texts{"Corte del turno 2 (abrió Ana, 05/03/2026 11:00)"});
}

} // namespace
} // namespace tendora
