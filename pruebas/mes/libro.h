/// The month's own book: the model of the random walk, with bales, wages and overtime beside it, and what reports
/// and cuts should make of it all. Nothing here asks the program for a sum.
#pragma once

#include "pruebas/paseo/modelo.h"

#include <functional>

namespace tendora::model {

struct Garment {
    std::string_view name;
    Cents price;
    char letter;
};
inline constexpr std::array<Garment, category_count> garments{
    {{"Blusa", 120'00, 'b'}, {"Falda", 189'90, 'f'}, {"Vestido", 349'50, 'v'}, {"Chamarra", 499'99, 'c'}}};

inline constexpr Cents weekly_wage = 2'300'00; ///< Ana's, due on Fridays
inline constexpr Cents daily_wage = 350'00;    ///< Bety's

inline constexpr std::array<Method, 3> methods{Cash, Card, Transfer};
inline constexpr std::array<std::string_view, 3> method_labels{"Efectivo", "Tarjeta", "Transferencia"};

std::string name_of(const Client& client);
std::string phone_of(const Client& client);
bool is_listed(const Client& client); ///< neither deleted nor merged away

std::string shown(const DateTime& moment); ///< "05/03/2026 09:41"
std::string_view kind_label(const Ticket& ticket);
std::string_view reason_label(const Money& movement); ///< as the reports call it

struct Bale : Record {
    Cents price = 0;
    Cents owed = 0;
};

struct Pay : Record { ///< a wage, or overtime that a wage will include
    std::string payee;
    Cents amount = 0;
    Date worked{}; ///< of a wage by the day
};

struct Tally {
    std::int64_t count = 0;
    Cents total = 0;

    void add(Cents amount, std::int64_t times = 1) { count += times, total += amount; }
};

struct Period {
    Date from;
    Date to;

    bool holds(const Stamp& stamp) const { return from <= stamp.at.date && stamp.at.date <= to; }
};

/// The tickets and the money of a shift, of some days or of one cashier.
struct Extract {
    std::vector<const Ticket*> tickets; ///< with the cancelled ones
    std::vector<const Money*> money;

    Cents moved(Reason reason, Method pocket = Cash) const; ///< never below 0
    Tally moved_in_all(Reason reason) const;
    Cents came_in(Method pocket) const; ///< from customers
    Cents taken(Method pocket) const;   ///< the same, less what cancellations gave back
    Cents cash_gained() const;          ///< what the drawer holds beyond its opening cash

    Tally sold(std::string_view kind = "") const; ///< empty: of every kind
    Tally cancelled() const;
    Cents discounts() const;
    std::map<std::string, Tally> sold_by(const std::function<std::string(const Ticket&)>& key) const;
    std::vector<std::pair<std::string, Tally>> sold_by_category() const; ///< counts pieces
};

class Ledger : public Books {
public:
    std::deque<Bale> bales;
    std::deque<Pay> wages;
    std::deque<Pay> overtime;

    Extract extract(const Period& period) const;
    Extract extract(const Turn& shift, std::string_view cashier = "") const; ///< empty: everybody's

    Cents expected(const Turn& shift) const { return shift.opening + extract(shift).cash_gained(); }
    Tally cancelled_by(std::string_view user, const Period& period) const;
    Tally bales_bought(const Period& period) const;
    Cents wages_paid(const Period& period) const;
    Cents overtime_of_the_week() const;
    Cents owed_on_credit() const;
    Cents owed_on_layaways() const;

    using Books::new_entry; ///< for what has no record here
    Refusal bring_back(Id entry, std::string& note);
};

} // namespace tendora::model
