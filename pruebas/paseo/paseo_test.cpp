/// A random walk through everything that the books can do, with a model kept beside the store: after every step
/// both agree, and what the model refuses, the store refuses in the same words and without a trace.
///
///     TENDORA_SEMILLA=7 TENDORA_PASOS=5000 ./test paseo
#include "comun/fechas.h"
#include "db/apartados/apartados.h"
#include "db/base/ajustes.h"
#include "db/clientes/clientes.h"
#include "db/clientes/creditos.h"
#include "db/inventario/inventario.h"
#include "db/monedero/monedero.h"
#include "db/papelera/restaurar.h"
#include "db/ventas/cancelacion.h"
#include "muestra/azar.h"
#include "pruebas/almacen/almacen.h"
#include "pruebas/paseo/modelo.h"
#include "pruebas/paseo/semilla.h"

#include <fmt/format.h>
#include <sqlite3.h>

#include <algorithm>

namespace tendora::model {
namespace {

// The seed fixes the dice, so the same two values repeat the same walk.
const std::int64_t seed = number_from_environment("TENDORA_SEMILLA", 1);
const std::int64_t steps = number_from_environment("TENDORA_PASOS", 1000);

// Holds the model in books and the store in db, and does everything to both. walk sets the clock
// and the user and takes a step; the step draws its input, asks the model first through expect,
// then the store; afterwards the compare methods read both sides. Steps draw from the records of
// the model, so its numbers must match the store's ids.
class RandomWalk : public CashTest {
protected:
    RandomWalk()
    {
        // some_cart draws category ids from 1 to category_count, so these categories have to get
        // those ids.
        for (Id id = 1; id <= category_count; ++id)
            save_category(db, rosa, {.name = fmt::format("Ropa {}", id), .price = 100, .stock = first_stock})
                .value();
        set_setting(db, "wallet_every", format_cents_plain(reward_every)).value();
        set_setting(db, "wallet_reward", format_cents_plain(reward)).value();
        // SQLite turns a commit into a rollback when this hook returns anything but 0, hence the 0
        // after the comma.
        const auto count = [](void* counter) { return ++*static_cast<int*>(counter), 0; };
        sqlite3_commit_hook(db.handle(), count, &commits);
    }
    // The clock is shared beyond this test, so the walk's last time must not stay behind.
    ~RandomWalk() override { set_clock_for_tests(std::nullopt); }

    // -- choosing

    bool is_admin() const { return user.is_admin(); }
    // Needs a turn to exist, open or closed; walk opens the first before any other step can run.
    Id shift() const { return books.turn->number; }
    Method some_method() { return dice.chance(60) ? Cash : static_cast<Method>(1 + dice.below(2)); }

    /// Mostly a part of `whole`, often all of it, sometimes a cent too much.
    Cents some_of(Cents whole)
    {
        // Callers may pass less than nothing, such as a rest that was already overpaid.
        whole = std::max<Cents>(whole, 0);
        // The chance counts as 0 or 1, which is the cent too much that should be refused.
        if (dice.chance(40))
            return whole + dice.chance(12);
        // Both ends are possible. Zero matters too, since payments of nothing have a refusal of
        // their own.
        return dice.below(whole + 1);
    }

    /// Mostly one of the latest.
    template <class Item>
    Item* some(std::deque<Item>& items, auto&& fits)
    {
        const std::vector<Item*> found = outside_the_bin(items, fits);
        if (found.empty())
            return nullptr;
        // Counts back from the end. Of 12 that fit, a draw among 5 gives the places 11 down to 7.
        const std::int64_t among =
            dice.chance(80) ? std::min<std::int64_t>(5, std::ssize(found)) : std::ssize(found);
        return found[found.size() - 1 - dice.below(among)];
    }
    template <class Item>
    Item* some(std::deque<Item>& items)
    {
        return some(items, [](const Item&) { return true; });
    }

    Hold* some_hold()
    {
        // Drawn once for the whole search, so that now and then a closed layaway is chosen and
        // must be refused.
        const bool any = dice.chance(10);
        return some(books.holds, [&](const Hold& hold) { return any || hold.status == "activo"; });
    }

    Client& some_client()
    {
        const auto is_active = [](const Client& client) { return !client.bin && !client.merged_away; };
        // Merging and deleting use customers up. Keeping five in hand means the draw below always
        // finds one, so its result can be dereferenced.
        while (std::ranges::count_if(books.clients, is_active) < 5)
            welcome_client();
        return *some(books.clients, is_active);
    }

    void welcome_client()
    {
        Client& client = books.clients.emplace_back();
        client.made = books.now;
        client.limit = dice.below(3) * 150'000;
        client.old_debt = dice.chance(50) ? dice.below(50'000) : 0;
        // The store hands out the number here, unlike turns and tickets, where the model works out
        // its own and the two are compared.
        client.number = save_customer(db, rosa, {.name = "Marta", .credit_limit = client.limit}).value();
        db.run("UPDATE customers SET imported_balance=?2 WHERE id=?1", client.number, client.old_debt).value();
    }

    Cart some_cart()
    {
        // Discounts are frequent for an administrator and rare for an employee, whose whole
        // operation is refused because of them.
        const int discounts = is_admin() ? 30 : 3;
        Cart cart;
        for (std::int64_t lines = 1 + dice.below(3); lines > 0; --lines) {
            // Prices are multiples of 1,999, so discounted lines seldom divide evenly among their
            // pieces, which tries the rounding at delivery.
            SaleItem item{.description = "Prenda", .qty = 1 + dice.below(3), .price = 1'999 * (1 + dice.below(9))};
            if (dice.chance(75))
                item.category_id = 1 + dice.below(category_count);
            // The discount may reach the full amount of the line, which then comes to zero.
            if (dice.chance(discounts))
                item.discount = dice.below(item.qty * item.price + 1);
            cart.items.push_back(item);
        }
        // The total is taken while the cart's own discount is still 0. Sometimes the discount
        // takes all of it, for a sale that costs nothing.
        if (dice.chance(discounts))
            cart.discount = dice.chance(10) ? total_of(cart) : dice.below(total_of(cart) + 1);
        return cart;
    }

    // -- comparing

    /// Every row but those of the audit log and the bin, as a text for each table.
    Texts dump()
    {
        // SQL that writes SQL: for each table it yields a query that gathers all columns of all
        // rows into one JSON text. New tables and columns are covered without a change here.
        constexpr std::string_view query_for_each_table = R"(
            SELECT printf('SELECT json_group_array(json_array(%s)) FROM %s', group_concat(c.name), t.name)
            FROM sqlite_schema t, pragma_table_info(t.name) c
            WHERE t.type='table' AND t.name NOT IN ('audit','trash','trash_rows') GROUP BY t.name)";
        Texts tables = db.values<std::string>(query_for_each_table).value();
        // The query is replaced in place by its result.
        for (std::string& table : tables)
            table = db.value<std::string>(table).value();
        return tables;
    }

    /// The model has had its say; now the store. Returns whether the operation was carried out.
    bool expect(const Refusal& refusal, auto&& operation)
    {
        // The refusal is an argument, so the caller's model operation has already run when this
        // starts. The store's operation runs once in either case.
        if (refusal.empty()) {
            ++carried_out[doing];
            EXPECT_EQ(message(operation()), "");
            return true;
        }
        // A refusal may neither commit nor raise an alert, so both counts are taken before the
        // store is asked.
        const auto before = std::pair(commits, alerts.size());
        // Compares as far as the model's words go, since the model may know only how the store's
        // message begins.
        EXPECT_EQ(message(operation()).substr(0, refusal.size()), refusal);
        EXPECT_EQ(std::pair(commits, alerts.size()), before) << "a refusal left a trace";
        EXPECT_FALSE(db.in_transaction());
        return false;
    }

    // Rows are four integers wide; queries with fewer figures fill up with zeros.
    Table read_table(std::string_view sql)
    {
        const auto read = [](const Row& row) {
            return std::array{row.integer(0), row.integer(1), row.integer(2), row.integer(3)};
        };
        return db.rows(sql, read).value();
    }

    void compare_figures()
    {
        EXPECT_EQ(read_table("SELECT id,stock,0,0 FROM categories WHERE auto=0 OR stock<>0"), books.stock_table());

        Table clients;
        // Goes through deleted and merged customers too, so the store must still answer for them.
        for (const Client& client : books.clients) {
            const WalletSummary wallet = get_wallet_summary(db, client.number).value().value();
            const Cents debt = get_customer_credit_balance(db, client.number).value();
            clients.push_back({client.number, debt, wallet.balance, wallet.progress});
        }
        EXPECT_EQ(clients, books.client_table());

        Table turns =
            read_table("SELECT id,expected_cash,card_total,transfer_total FROM shifts WHERE closed_at IS NOT NULL");
        // The open shift is summed up now, while closed ones are read from the totals stored with
        // them.
        if (const auto open = get_open_shift(db).value()) {
            const CashSummary sum = get_shift_summary(db, open->id).value();
            turns.push_back({open->id, expected_cash(sum), card_total(sum), transfer_total(sum)});
        }
        // The open shift was put at the end, whatever its number.
        std::ranges::sort(turns);
        EXPECT_EQ(turns, books.turn_table());
    }

    /// Slower, and a fault here stays to be seen later.
    void compare_lists()
    {
        EXPECT_EQ(read_table("SELECT id,shift_id,total,status='cancelada' FROM sales"), books.ticket_table());
        // Holds the store against itself: a sale's total plus its discount must equal the sum of
        // its lines. The count of sales that break this has to be 0.
        EXPECT_EQ(db.value<int>("SELECT COUNT(*) FROM sales s WHERE total+discount<>"
                                "(SELECT COALESCE(SUM(qty*price-discount),0) FROM sale_items WHERE sale_id=s.id)"),
                  0);

        Table holds = books.hold_table();
        Table listed;
        const auto layaways = list_layaways(db, "", LayawayFilter::All, {}).value();
        for (const Layaway& layaway : layaways)
            listed.push_back({layaway.id, layaway.total, layaway.paid, layaway.is_active()});
        // The list is expected with the highest number first and at most 1,000 long, so the
        // model's table is turned round and cut to match.
        std::ranges::reverse(holds);
        holds.resize(std::min<std::size_t>(holds.size(), 1000));
        EXPECT_EQ(listed, holds);

        // Keyed by customer, so the order of the list does not matter here.
        std::map<Id, std::pair<Cents, DateTime>> debtors, listed_debtors;
        for (const Client& client : books.clients)
            if (!client.bin && !client.merged_away && books.debt(client) > 0)
                debtors[client.number] = {books.debt(client), books.owes_since(client)};
        const auto rows = list_customers(db, "", 1000, true).value();
        // A missing or unreadable date becomes an empty DateTime, so it is compared like any other
        // value instead of stopping the test.
        for (const CustomerRow& row : rows)
            listed_debtors[row.id] = {row.balance,
                                      parse_stored_timestamp(row.debt_since.value_or("")).value_or(DateTime{})};
        EXPECT_EQ(listed_debtors, debtors);
    }

    // -- the steps

    void ring_up(Purchase purchase, Cents credit)
    {
        purchase.cart = some_cart();
        // Usually makes the first line dearer by the credit, or most exchanges would be refused
        // for coming to less than what was returned.
        if (dice.chance(80))
            purchase.cart.items[0].price += credit;
        purchase.client = dice.chance(60) ? &some_client() : nullptr;
        Cents rest = total_of(purchase.cart) - credit;
        // Without a customer the wallet is tried rarely and with a few cents, just to meet the
        // refusal.
        if (dice.chance(purchase.client ? 40 : 2))
            purchase.from_wallet =
                some_of(purchase.client ? std::min(rest, books.wallet(*purchase.client).balance) : 9);
        rest -= purchase.from_wallet;
        // Each method draws from what the one before left over, and may go a cent beyond it.
        for (const Method method : {Card, Transfer})
            rest -= purchase.paid[method] = dice.chance(25) ? some_of(rest) : 0;
        // Cash covers the remainder: now and then a cent short, otherwise exact or with 5,000 or
        // 10,000 more, so that there is change.
        purchase.paid[Cash] = std::max<Cents>(0, rest + (dice.chance(3) ? -1 : dice.below(3) * 5'000));

        CashPayment payment{
            purchase.paid[Cash], purchase.paid[Card], purchase.paid[Transfer], {}, purchase.from_wallet};
        if (purchase.client)
            payment.customer_id = purchase.client->number;
        if (purchase.earlier) {
            // If the store will not make an offer, the return is built by hand, so that the sale
            // itself still has to refuse it.
            payment.exchange = offer_exchange(db, purchase.earlier->number, purchase.returned)
                                   .value_or(ExchangeReturn{purchase.returned, purchase.earlier->number});
            payment.exchange->approver = purchase.approved ? std::optional(rosa) : std::nullopt;
        }
        Result<CashSaleResult> sold;
        if (expect(books.sell(is_admin(), purchase),
                   [&] { return sold = register_cash_sale(db, user, shift(), purchase.cart, payment); })) {
            const Ticket& ticket = books.tickets.back();
            // The change is what was handed over less the cash that the model wrote down: 5,000
            // given and 2,500 kept makes 2,500.
            EXPECT_EQ(sold, (CashSaleResult{ticket.number, payment.cash - ticket.paid[Cash], credit}));
        }
    }

    void sell() { ring_up({}, 0); }

    void exchange()
    {
        // Sometimes lets in cancelled tickets and credit sales, which must be refused.
        const bool any = dice.chance(15);
        Ticket* earlier = some(books.tickets, [&](const Ticket& ticket) {
            return any ? !ticket.hold : ticket.kind == "contado" && !ticket.cancelled && ticket.client;
        });
        if (!earlier)
            return;
        Purchase purchase{.earlier = earlier, .approved = dice.chance(70)};
        // some_of may ask for one piece more than was sold, and drawing zero for all lines leaves
        // nothing to return. Both are refusals.
        for (std::int64_t line = 0; line < std::ssize(earlier->cart.items); ++line)
            if (const std::int64_t qty = some_of(earlier->cart.items[line].qty); qty > 0)
                purchase.returned.push_back({line, qty});
        // Worked out before the sale, which shrinks the earlier cart. An impossible return counts
        // as no credit.
        const Cart kept = after_return(earlier->cart, purchase.returned).value_or(earlier->cart);
        ring_up(purchase, total_of(earlier->cart) - total_of(kept));
        if (dice.chance(50))
            cancel_ticket(earlier); // it must not be refunded twice
    }

    void cancel() { cancel_ticket(some(books.tickets)); }

    // Accepts null, for when there is no ticket to choose.
    void cancel_ticket(Ticket* ticket)
    {
        if (ticket)
            expect(books.cancel(is_admin(), *ticket),
                   [&] { return cancel_sale(db, user, shift(), ticket->number, "No le quedó"); });
    }

    void sell_on_credit()
    {
        Client& client = some_client();
        const Cart cart = some_cart();
        const Cents first = dice.chance(50) ? some_of(total_of(cart)) : 0;
        const Method method = some_method();
        // Built from the same draws that the model gets, so that both sides hear the same request.
        const CreditTerms terms{client.number, first, std::string(method_names[method]), dice.chance(50)};
        expect(books.sell_on_credit(is_admin(), client, cart, first, method, terms.allow_over_limit),
               [&] { return register_credit_sale(db, user, shift(), cart, terms); });
    }

    void pay_debt()
    {
        Client& client = some_client();
        // A customer without debt gives 0 or a single cent, so both the missing amount and the
        // excessive one come up.
        const Cents amount = some_of(books.debt(client));
        const Method method = some_method();
        expect(books.pay_debt(client, amount, method), [&] {
            return register_credit_payment(db, user, shift(), client.number, amount, method_names[method]);
        });
    }

    void lay_away()
    {
        Client& client = some_client();
        const Cart cart = some_cart();
        const Cents deposit = dice.chance(85) ? some_of(total_of(cart)) : 0;
        const Method method = some_method();
        expect(books.lay_away(is_admin(), client, cart, deposit, method), [&] {
            return create_layaway(db, user, shift(), client.number, cart, today_text(), deposit,
                                  method_names[method]);
        });
    }

    void pay_layaway()
    {
        Hold* hold = some_hold();
        if (!hold)
            return;
        const Cents amount = some_of(total_of(hold->cart) - books.paid(*hold));
        const Method method = some_method();
        expect(books.pay_hold(*hold, amount, method), [&] {
            return register_layaway_payment(db, user, shift(), hold->number, amount, method_names[method]);
        });
    }

    void deliver()
    {
        if (Hold* hold = some_hold())
            expect(books.deliver(*hold), [&] { return deliver_layaway(db, user, shift(), hold->number); });
    }

    void give_up_layaway()
    {
        const bool refund = dice.chance(60);
        if (Hold* hold = some_hold())
            expect(books.cancel_hold(is_admin(), *hold, refund),
                   [&] { return cancel_layaway(db, user, shift(), hold->number, refund); });
    }

    void move_cash()
    {
        // At least 1, because a zero would leave no movement in the model, and the number below
        // would go to an unrelated one.
        const Cents amount = std::max<Cents>(1, some_of(books.drawer()));
        const bool out = dice.chance(70);
        const auto move = out ? withdraw_cash : deposit_cash;
        Result<Id> id;
        // Takes over the store's id for the movement just written, which makes it one that
        // remove_movement can choose.
        if (expect(books.move_cash(out ? -amount : amount),
                   [&] { return id = move(db, rosa, shift(), amount, "Banco", {}); }))
            books.money.back().number = id.value_or(0);
    }

    void correct_wallet()
    {
        Client& client = some_client();
        // From 2,950 below zero up to 6,950 and never zero, so a balance can also be pushed down.
        const Cents amount = dice.below(100) * 100 - 2'950;
        // The model has no operation for this, so the line is added by hand and expect is given an
        // empty refusal.
        books.points.push_back({.client = &client, .amount = amount});
        expect({}, [&] { return adjust_wallet(db, rosa, client.number, amount, "Ajuste"); });
        books.wallet_on = dice.chance(85);
        set_setting(db, "wallet_on", books.wallet_on ? "1" : "0").value();
    }

    void merge()
    {
        // Both draws may give the same customer, which must be refused. The second may add
        // customers, but growing the deque leaves the first reference valid.
        Client& kept = some_client();
        Client& other = some_client();
        expect(books.merge(is_admin(), kept, other),
               [&] { return merge_customers(db, user, kept.number, other.number); });
    }

    void open_turn()
    {
        books.open_turn(dice.below(3) * 25'000);
        // The model has already chosen a number, and the store must arrive at the same one.
        EXPECT_EQ(open_shift(db, user, books.turn->opening), shift());
    }

    void cut()
    {
        // Marks the turn closed in the model and does nothing if it already was.
        if (!std::exchange(books.turn->open, false))
            return;
        expect({}, [&] { return close_shift(db, user, everybodys_pin, {.shift_id = shift()}); });
        // Moves the day on about half of the time, so that cancelling sometimes meets tickets of
        // an earlier day.
        books.day += dice.chance(50);
        if (dice.chance(30))
            remove(books.turn, delete_shift); // the next one takes its number
    }

    void restore(Id entry)
    {
        std::string note;
        Result<std::string> told;
        if (expect(books.restore(entry, note), [&] { return told = restore_from_trash(db, rosa, entry); })) {
            EXPECT_EQ(told, note);
        }
    }

    void restore_any()
    {
        if (!books.bin.empty())
            restore(dice.pick(books.bin));
    }

    void remove(auto* record, auto&& operation)
    {
        if (!record)
            return;
        // Read before the model's turn, so that the store is asked for the number the record had
        // when it was chosen.
        const Id number = record->number;
        const bool is_undone = dice.chance(35);
        // Dumping all tables is slow, so it is done just for deletions that are to be undone at
        // once.
        const Texts before = is_undone ? dump() : Texts();
        if (!expect(books.remove(is_admin(), *record), [&] { return operation(db, user, number); }) || !is_undone)
            return;
        // Looks at the state between deleting and restoring, which walk would not see.
        compare_figures();
        // The entry just made is the last in the bin. The store must know it by the same number.
        restore(books.bin.back());
        // EXPECT_TRUE instead of EXPECT_EQ keeps whole tables out of the failure message.
        EXPECT_TRUE(dump() == before) << "deleted and restored at once, the books are not what they were";
    }

    void remove_ticket() { remove(some(books.tickets), delete_ticket); }
    void remove_layaway() { remove(some(books.holds), delete_layaway); }
    void remove_shift() { remove(some(books.turns), delete_shift); }
    void remove_client() { remove(&some_client(), delete_customer); }
    void remove_movement()
    {
        Money* movement = some(books.money, [](const Money& each) { return each.number != 0; });
        // In an open shift the movement goes through delete_cash_movement, otherwise through
        // delete_movement. The first test guards against null, which remove then ignores.
        remove(movement, movement && movement->turn->open ? delete_cash_movement : delete_movement);
    }

    struct Step {
        std::string_view name;
        void (RandomWalk::*take)();
        std::size_t weight;
    };
    // The names serve as keys of carried_out, whose size the test compares with this list, so they
    // must differ. The weights add up to 194, so sell is drawn about one time in five.
    static constexpr Step kinds[] = {
        {"sell", &RandomWalk::sell, 40},
        {"exchange", &RandomWalk::exchange, 20},
        {"cancel", &RandomWalk::cancel, 18},
        {"sell on credit", &RandomWalk::sell_on_credit, 14},
        {"pay a debt", &RandomWalk::pay_debt, 12},
        {"lay away", &RandomWalk::lay_away, 12},
        {"pay a layaway", &RandomWalk::pay_layaway, 14},
        {"deliver", &RandomWalk::deliver, 10},
        {"give up a layaway", &RandomWalk::give_up_layaway, 4},
        {"move cash", &RandomWalk::move_cash, 8},
        {"correct a wallet", &RandomWalk::correct_wallet, 3},
        {"merge", &RandomWalk::merge, 3},
        {"cut", &RandomWalk::cut, 4},
        {"delete a ticket", &RandomWalk::remove_ticket, 8},
        {"delete a layaway", &RandomWalk::remove_layaway, 4},
        {"delete a shift", &RandomWalk::remove_shift, 3},
        {"delete a customer", &RandomWalk::remove_client, 2},
        {"delete a movement", &RandomWalk::remove_movement, 3},
        {"restore", &RandomWalk::restore_any, 12},
    };

    /// Each step has a second of its own, in a day that only the walk ends.
    void walk(std::int64_t step, const Step& kind)
    {
        // Stores the model's day and compares the previous one with it: the seconds run on within
        // a day and start at 0 when cut has moved it. Second 3,725 becomes 1:02:05.
        second = std::exchange(day, books.day) == books.day ? second + 1 : 0;
        books.now.at = {date_from_days(20'000 + day), second / 3600, second / 60 % 60, second % 60};
        // Store and model must read the same time, or the dates since when customers owe would
        // differ.
        set_clock_for_tests(books.now.at);
        user = dice.chance(80) ? rosa : ana;
        doing = kind.name;
        SCOPED_TRACE(fmt::format("TENDORA_SEMILLA={} TENDORA_PASOS={}: {}", seed, step, doing));
        // Without a turn, or with the last one deleted, a new one has to be opened first. With one
        // merely closed, the step sometimes goes ahead, to see it refused for that reason.
        if (!books.turn || (!books.turn->open && (books.turn->bin || dice.chance(60))))
            open_turn();
        else
            (this->*kind.take)();
        compare_figures();
        // The last step is included, so a run cut short with TENDORA_PASOS still ends with the
        // full comparison.
        if (step % 50 == 0 || step == steps)
            compare_lists();
    }

    // All choices come from this one sequence. Adding, removing or moving a draw changes the walk
    // that a seed stands for.
    Dice dice{static_cast<std::uint64_t>(seed)};
    Books books;
    int commits = 0; ///< no table changes without one
    User user;
    std::int64_t day = 0;
    int second = 0;
    std::string_view doing;
    std::map<std::string_view, int> carried_out;
};

TEST_F(RandomWalk, TheStoreKeepsTheBooksThatTheModelKeeps)
{
    std::vector<Step> lots;
    // Puts each kind in as many times as it weighs, so that an even draw follows the weights.
    for (const Step& kind : kinds)
        lots.insert(lots.end(), kind.weight, kind);
    // Stops at the first difference, since later ones may merely follow from it. The trace names
    // the seed and the step, which is enough to walk to the same point again.
    for (std::int64_t step = 1; step <= steps && !HasFailure(); ++step)
        walk(step, dice.pick(lots));

    for (const auto& [name, times] : carried_out)
        fmt::print("{:6} × {}\n", times, name);
    // Asked just of the default seed with enough steps; another seed or a short walk may miss a
    // rare step by chance.
    if (!HasFailure() && seed == 1 && steps >= 1000) {
        EXPECT_EQ(carried_out.size(), std::size(kinds)) << "something was never carried out";
    }
}

} // namespace
} // namespace tendora::model
