/// The shop's books as one would keep them on paper, for the random walk and the month to hold the store against.
/// It shares no code with the store and keeps no running sums: every figure is added up anew from what happened,
/// and what is deleted is only struck out.
#pragma once

#include "comun/fechas.h"
#include "db/ventas/ventas.h"

#include <array>
#include <deque>
#include <map>
#include <string>
#include <vector>

namespace tendora::model {

/// What the user reads when an operation is refused; empty when it is carried out.
using Refusal = std::string;

inline constexpr std::int64_t first_stock = 500;
inline constexpr Id category_count = 4;
inline constexpr Cents reward_every = 50'000;
inline constexpr Cents reward = 4'000;

enum Method { Cash, Card, Transfer };
inline constexpr std::array<std::string_view, 3> method_names{"efectivo", "tarjeta", "transferencia"};

enum class Reason { Sale, Cancellation, Debt, Layaway, LayawayRefund, Withdrawal, Deposit };

struct Stamp {
    DateTime at;
    std::string by;
};

struct Record {
    Id number = 0;
    Stamp made;
    Id bin = 0; ///< the entry of the recycle bin that holds it, if any
};

struct Client : Record {
    Cents limit = 0;
    Cents old_debt = 0; ///< from the previous system
    bool merged_away = false;
};

struct Turn : Record {
    Cents opening = 0;
    bool open = true;
    Stamp closed;
    std::vector<Cents> recounts;
    Cents counted = 0;
    Cents left = 0; ///< in the drawer, for the next one
};

struct Hold : Record { ///< a layaway
    Turn* turn = nullptr;
    Client* client = nullptr;
    Cart cart;
    std::string status = "activo";
    Stamp closed;
};

struct Ticket : Record {
    Turn* turn = nullptr;
    Client* client = nullptr;
    std::string kind;
    std::int64_t day = 0;
    Cart cart;
    std::array<Cents, 3> paid{}; ///< by `Method`, without the change
    Cents from_wallet = 0;
    Cents from_exchange = 0;
    Hold* hold = nullptr;
    std::optional<Stamp> cancelled;
};

struct Money : Record { ///< numbered only where the walk may delete it alone
    Turn* turn = nullptr;
    Reason reason = Reason::Sale;
    Method method = Cash;
    Cents amount = 0; ///< below 0: it left the shop
    Ticket* ticket = nullptr;
    Hold* hold = nullptr;
    Client* debtor = nullptr; ///< whose debt it lowers

    /// What is put in, taken out or paid back for a layaway is cash, whatever a correction calls it.
    Method pocket() const { return reason >= Reason::LayawayRefund ? Cash : method; }
};

struct Points : Record { ///< a line of a wallet
    Client* client = nullptr;
    Ticket* ticket = nullptr;
    Cents amount = 0;
    Cents spent = 0; ///< counted toward rewards
    std::int64_t rewards = 0;
};

struct Wallet {
    Cents balance = 0;
    Cents progress = 0;
    std::int64_t rewards = 0;
};

struct Purchase {
    Cart cart;
    Client* client = nullptr;
    std::array<Cents, 3> paid{}; ///< by `Method`, as handed over
    Cents from_wallet = 0;
    Ticket* earlier = nullptr; ///< of an exchange
    std::vector<ReturnedPiece> returned;
    bool approved = false;
};

/// Rows that begin with a number, in its order.
using Table = std::vector<std::array<std::int64_t, 4>>;

Cents total_of(const Cart& cart);

/// What is left of a ticket after those pieces came back; nothing when it does not hold them.
std::optional<Cart> after_return(Cart cart, const std::vector<ReturnedPiece>& returned);

class Books {
public:
    std::deque<Client> clients;
    std::deque<Turn> turns;
    std::deque<Hold> holds;
    std::deque<Ticket> tickets;
    std::deque<Money> money;
    std::deque<Points> points;
    std::vector<Id> bin;                                    ///< the entries that wait to be restored
    std::vector<Stamp> deletions;                           ///< of every entry there ever was
    std::array<std::int64_t, category_count> stock_added{}; ///< received, or found when counting
    Turn* turn = nullptr;                                   ///< the one opened last
    std::int64_t day = 0;
    Stamp now; ///< goes on whatever is written
    bool wallet_on = true;

    // -- figures
    Cents debt(const Client& client) const;
    DateTime owes_since(const Client& client) const; ///< of somebody who owes
    Wallet wallet(const Client& client) const;
    Cents paid(const Hold& hold) const;
    Cents drawer() const;

    Table stock_table() const;  ///< pieces
    Table client_table() const; ///< debt, wallet, progress toward a reward
    Table turn_table() const;   ///< cash, card, transfer
    Table ticket_table() const; ///< shift, total, whether cancelled
    Table hold_table() const;   ///< total, paid, whether active

    // -- the day's work; an employee has none of the rights that settings can give
    void open_turn(Cents opening);
    Refusal sell(bool admin, const Purchase& purchase);
    Refusal sell_on_credit(bool admin, Client& client, const Cart& cart, Cents first, Method method, bool insist);
    Refusal cancel(bool admin, Ticket& ticket);
    Refusal pay_debt(Client& client, Cents amount, Method method);
    Refusal lay_away(bool admin, Client& client, const Cart& cart, Cents deposit, Method method);
    Refusal pay_hold(Hold& hold, Cents amount, Method method);
    Refusal deliver(Hold& hold);
    Refusal cancel_hold(bool admin, Hold& hold, bool refund);
    Refusal move_cash(Cents amount);
    Refusal merge(bool admin, Client& kept, Client& other);

    // -- the recycle bin
    Refusal remove(bool admin, Client& client);
    Refusal remove(bool admin, Turn& removed);
    Refusal remove(bool admin, Hold& hold);
    Refusal remove(bool admin, Ticket& ticket);
    Refusal remove(bool admin, Money& movement);
    Refusal restore(Id entry, std::string& note);

    /// A ticket is paid as its money says, also when that was corrected.
    void settle(Ticket* ticket);

protected:
    Id new_entry();

private:
    void earn(Client& client, Cents spent, Ticket* ticket);
    Ticket& write_ticket(Ticket ticket);
    void write_money(Money movement);
    void give_points_back(Ticket& ticket, Cents refund, Cents worth);
    void strike(Ticket& ticket, Id entry);
    void strike(Hold& hold, Id entry);
    bool waits_for_another(Id entry) const;
};

template <class Item>
std::vector<Item*> outside_the_bin(std::deque<Item>& items, auto&& fits)
{
    std::vector<Item*> found;
    for (Item& item : items)
        if (!item.bin && fits(item))
            found.push_back(&item);
    return found;
}

template <class Records>
Id next_number(const Records& records)
{
    Id highest = 0;
    for (const Record& record : records)
        if (!record.bin && record.number > highest)
            highest = record.number;
    return highest + 1;
}

} // namespace tendora::model
