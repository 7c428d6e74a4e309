/// The life of a made-up shop, shift after shift: the rows that the till would have written.
#pragma once

#include "comun/dinero.h"
#include "comun/fechas.h"
#include "comun/totales.h"
#include "db/base/db.h"
#include "db/base/tipos.h"
#include "muestra/azar.h"
#include "muestra/tienda.h"

#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace tendora {

// Each event is told twice: as rows in the store and as changes to the fields below. Later choices
// (who owes, what the drawer can pay back, which layaway is due) read the fields, so a method that
// writes one side has to change the other as well.
class History {
public:
    // Both arguments are kept as references, so the store and the options have to outlive this
    // object; a temporary `ShopOptions` would not do.
    History(Db& db, const ShopOptions& options) : m_db(db), m_options(options) {}

    /// Into an empty store that knows its staff, in the caller's transaction.
    Result<void> write();

private:
    // Amounts are whole cents, so 500 * peso is 50,000.
    static constexpr Cents peso = 100;
    static constexpr Cents usual_float = 500 * peso; ///< stays in the drawer at night
    static constexpr Id admin = 1;

    enum class Event {
        Sale,
        Wholesale,
        CreditPayment,
        LayawayPayment,
        NewLayaway,
        Withdrawal,
        Deposit,
        Cancellation
    };

    struct Hours { ///< seconds of the day
        std::int64_t from = 0;
        std::int64_t to = 0;
    };

    // The customer's row with its running sums. `debt` grows by the unpaid part of a credit sale,
    // and `toward_reward` is what has been paid since the last wallet reward.
    struct Buyer {
        Id id = 0;
        std::string name;
        Cents credit_limit = 0; ///< 0: buys nothing on credit
        Cents debt = 0;
        Cents wallet = 0;
        Cents toward_reward = 0;
    };

    // `cash` is what is handed over, before change: cash − change + card + transfer gives the sum
    // due.
    struct Payment {
        Cents cash = 0;
        Cents change = 0;
        Cents card = 0;
        Cents transfer = 0;
    };

    // What cancel_last_sale() needs to put the pieces and the money back.
    struct CashSale {
        Id id = 0;
        Cents total = 0;
        Payment payment;
        std::vector<SaleItem> items;
    };

    // `paid` starts with the deposit and never passes `total`; once they are equal the layaway
    // moves from `m_layaways` to `m_paid_up`.
    struct Layaway {
        Id id = 0;
        std::size_t buyer = 0; ///< in `m_buyers`
        Cents total = 0;
        Cents paid = 0;
        std::vector<SaleItem> items;
    };

    // -- the days
    static Hours opening_hours(bool is_today);
    Result<void> open_shop();
    Result<void> work_shift(Hours hours, bool closes);
    std::vector<Event> plan_shift();
    Result<void> happen(Event event);
    std::int64_t share(std::int64_t total) const;
    void set_time(std::int64_t second);
    Result<void> log(Id user, std::string_view action, std::string_view detail);

    // -- the drawer
    Result<void> open_shift();
    Result<void> close_shift();
    Result<void> withdraw();
    Result<void> deposit();
    Result<void> move_money(std::string_view kind, std::string_view method, Cents amount,
                            std::optional<Id> customer = {}, std::optional<Id> ref = {}, std::string_view note = {},
                            std::optional<Id> authorizer = {});

    // -- the clothes
    Result<void> receive(std::size_t category, std::int64_t pieces);
    Result<void> restock();
    std::vector<SaleItem> choose_pieces();
    Result<void> write_items(Id sale, std::span<const SaleItem> items);
    Result<Id> category_of(const SaleItem& item);
    void move_stock(std::span<const SaleItem> items, std::int64_t sign);

    // -- the customers
    Result<void> welcome_customers(std::int64_t known);
    Result<void> sell();
    Result<void> sell_for_cash(std::vector<SaleItem> items);
    Result<void> sell_on_credit(std::size_t buyer, std::span<const SaleItem> items);
    Result<void> sell_wholesale();
    Result<void> cancel_last_sale();
    Result<void> pay_on_credit();
    Result<void> lay_away();
    Result<void> pay_layaway();
    Result<void> cancel_layaway(const Layaway& layaway);
    Result<void> deliver(const Layaway& layaway);
    Payment choose_payment(Cents due);
    Result<void> write_wallet(Buyer& buyer, std::string_view kind, Cents amount, Cents base, std::optional<Id> sale,
                              std::string_view note);
    Result<void> earn(Buyer& buyer, Cents paid, std::optional<Id> sale, std::string_view note);

    Db& m_db;
    const ShopOptions& m_options;
    // One fixed start for the whole history: a draw added, dropped or moved shifts the ones after
    // it, and so the shop that comes out.
    Dice m_dice{2021};

    std::int64_t m_shift_count = 0;
    std::int64_t m_shift_number = 0; ///< from 0
    std::int64_t m_first_logged_shift = 0;
    Date m_day;
    std::string m_now;

    Id m_shift = 0;
    Id m_cashier = 0;
    CashSummary m_drawer;
    Cents m_left_in_drawer = 0;

    std::vector<std::int64_t> m_stock; ///< by category id − 1
    std::map<std::pair<std::string, Cents>, Id> m_automatic;
    // Debtors and layaways refer to buyers by index, so an entry must keep its place. Appending
    // may move the elements, so no reference should be held across it.
    std::vector<Buyer> m_buyers;
    // Holds a buyer once at most: added when the debt leaves zero, taken out when it returns
    // there.
    std::vector<std::size_t> m_debtors; ///< in `m_buyers`
    // Oldest first; pay_layaway() relies on this order.
    std::vector<Layaway> m_layaways;
    std::vector<Layaway> m_paid_up; ///< waiting to be fetched
    // One slot: the next sale to a stranger replaces it, and cancelling empties it.
    std::optional<CashSale> m_last_sale;
};

} // namespace tendora
