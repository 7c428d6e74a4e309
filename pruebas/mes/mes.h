/// A month of the shop: who plays it with what, all that can happen in it, and what is held against the book.
#pragma once

#include "muestra/azar.h"
#include "pruebas/mes/libro.h"
#include "pruebas/mes/manos.h"
#include "pruebas/mostrador/impresora.h"

#include <span>

namespace tendora::model {

inline const std::string owner = "Rosa";

enum Where { AtTheTill, OnThePhone, AtHome };

struct Month {
    Dice dice;
    Desk till;
    Desk home; ///< the owner's second computer
    StandInPrinter& printer;
    Mobile phone;          ///< the owner's
    Mobile cashiers_phone; ///< of whoever has the shift
    Db& tables;            ///< a connection of its own, which only reads
    std::filesystem::path folder;
    Ledger book;
    std::string cashier;

    Desk& desk(Where where) { return where == AtHome ? home : till; }
    Date today() const { return book.now.at.date; }
    Period so_far() const { return {{today().year, today().month, 1}, today()}; }

    // -- choosing

    Method some_method() { return dice.chance(50) ? Cash : dice.pick(methods); }
    Cents some_of(Cents whole) { return dice.chance(40) ? whole : 1 + dice.below(whole); } ///< at least a cent

    /// Mostly one of the latest; never one in the bin.
    template <class Item>
    Item* some(std::deque<Item>& items, auto&& fits)
    {
        const std::vector<Item*> found = outside_the_bin(items, fits);
        const std::int64_t among = std::min<std::int64_t>(dice.chance(70) ? 5 : 50, std::ssize(found));
        return found.empty() ? nullptr : found[found.size() - 1 - dice.below(among)];
    }
    Client* some_client() { return some(book.clients, is_listed); }
};

/// Something that happens in a shift. It is written into the book and done; where the book has no occasion for it,
/// neither, and the result is false.
struct Deed {
    enum Who {
        Cashier,
        Owner, ///< at the till; the others are the owner too
        Phone,
        Home,
        HomeUnrefreshed, ///< on the copy as it was when she last looked
    };

    std::string_view name;
    int weight;
    Who who;
    bool (*play)(Month&);
};

std::span<const Deed> sales();       // ventas.cpp
std::span<const Deed> payments();    // pagos.cpp
std::span<const Deed> corrections(); // correcciones.cpp
std::span<const Deed> deletions();   // borrados.cpp

// caminos.cpp
void open_ticket(Month& month, const Ticket& ticket);
bool get_leave_to_cancel(Month& month); ///< returns whether the owner had to give it
void open_layaway(Month& month, const Hold& hold);
std::string layaway_fingerprint(Month& month, const Hold& hold);
void open_customer(Desk& desk, std::string_view screen, const Client& client);
void open_report(Desk& desk, std::string_view period, std::string_view tab);
void confirm_correction(Desk& desk);
Texts cells_of(const Money& movement);     ///< in the reports' list
Money* some_recent_movement(Month& month); ///< and shows that list at the till

// turnos.cpp
bool open_shift(Month& month);
bool cut_at_the_till(Month& month); ///< by whoever stands there
bool cut_from_the_phone(Month& month);
std::span<const Deed> counts();
void check_past_cut(Month& month, const Turn& shift); ///< on the screen, and printed again

// revision_*.cpp
void check_tables(Month& month);
void check_drawer_on_phones(Month& month);
void check_phone_pages(Month& month);
void check_today_unasked(Month& month); ///< what the till shows of today to an owner who has chosen no day
void check_reports(Month& month, Desk& desk);
void check_accounts(Month& month, Desk& desk);
void check_workbook(Month& month, Desk& desk);

} // namespace tendora::model
