// Any two things that know each other go into the bin, the shop goes on, and both come back in either order.
#include "comun/fechas.h"
#include "comun/imagen.h"
#include "db/apartados/apartados.h"
#include "db/clientes/clientes.h"
#include "db/clientes/creditos.h"
#include "db/inventario/inventario.h"
#include "db/papelera/papelera.h"
#include "db/papelera/restaurar.h"
#include "db/reportes/pacas.h"
#include "db/usuarios/usuarios.h"
#include "db/ventas/cancelacion.h"
#include "pruebas/almacen/almacen.h"

#include <sqlite3.h>

#include <algorithm>
#include <functional>
#include <set>

namespace tendora {
namespace {

/// Each thing happens at a minute of its own, by which it is known whatever its number.
void at_minute(int minute)
{
    // Counted from nine o'clock: minute 101 is 10:41. Values from 0 to 899 stay within the day.
    set_clock_for_tests(DateTime{{2026, 3, 5}, 9 + minute / 60, minute % 60});
}

// A cart with a single line at 100'00, the price that both categories of the fixture have.
Cart piece(Id category, std::string_view name)
{
    return {{new_cart_line(category, std::string(name), 100'00)}};
}

// A shop in which the things refer to one another: Marta has a credit ticket, a layaway, a payment
// and a cash ticket, spread over two shifts. The numbers kept in the members hold in every copy of
// the database too, so one deed can be carried out on any copy.
class Pairs : public CashTest {
protected:
    Pairs()
    {
        // Inserted with a fixed number, which has to agree with the id of the member olga.
        EXPECT_TRUE(db.run("INSERT INTO users(id,name,pin_hash,role) VALUES(3,'Olga','','empleada')"));
        skirts = save_category(db, rosa, {.name = "Falda", .price = 100'00, .stock = 10, .barcode = "750"}).value();
        coats = save_category(db, rosa, {.name = "Abrigo", .price = 100'00, .stock = 10}).value();
        marta = save_customer(db, rosa, {.name = "Marta"}).value();
        at_minute(1);
        former = open_shift(db, rosa, 500'00).value();
        at_minute(2);
        // Sold by Olga, so that her user is tied to a ticket.
        credit = register_credit_sale(db, olga, former, piece(skirts, "Falda"), {.customer_id = marta}).value();
        at_minute(3);
        layaway =
            create_layaway(db, rosa, former, marta, piece(coats, "Abrigo"), "2026-04-01", 30'00, "tarjeta").value();
        at_minute(4);
        // The count equals the opening cash: the credit sale brought no money in, and the
        // layaway's deposit was paid by card.
        EXPECT_TRUE(close_shift(db, rosa, everybodys_pin, {.shift_id = former, .counted = 500'00}));
        at_minute(5);
        open = open_shift(db, rosa, 500'00).value();
        at_minute(6);
        // Taken in the second shift for a debt from the first, so this movement ties the open
        // shift to a ticket of the closed one.
        payment = register_credit_payment(db, rosa, open, marta, 40'00, "efectivo").value();
        at_minute(7);
        bought = register_cash_sale(db, rosa, open, piece(skirts, "Falda"), {.cash = 100'00, .customer_id = marta})
                     ->sale_id;
        at_minute(8);
        withdrawal = withdraw_cash(db, rosa, open, 20'00, "Banco", {}).value();
        at_minute(9);
        deposit = deposit_cash(db, rosa, open, 10'00, "Cambio", {}).value();
        at_minute(10);
        pack = record_pack_purchase(db, rosa, "2026-03-05", 900'00, "").value();
    }
    // The clock outlives the fixture, so it has to be released or later tests would run at a
    // frozen time.
    ~Pairs() override { set_clock_for_tests(std::nullopt); }

    static Db copy(Db& shop)
    {
        // Each connection to ":memory:" has a database of its own, so what is done to a copy
        // reaches neither the fixture's shop nor another copy.
        Db made(Connection::open(":memory:", SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX).value());
        EXPECT_TRUE(copy_database(shop, made));
        return made;
    }

    // The name is also the key by which go_on reports and selects deeds. It views a literal, so
    // sets of names stay valid after the vector of deeds is gone.
    struct Deed {
        std::string_view name;
        std::function<bool(Db&)> act;
    };

    std::vector<Deed> deletions() const
    {
        // Success here means only that the operation was not refused. Whether anything went into
        // the bin has to be read from the count of entries.
        const auto by_rosa = [](auto operation, Id id) {
            return [=](Db& shop) { return operation(shop, rosa, id).has_value(); };
        };
        return {
            {"usuario", by_rosa(delete_user, olga.id)},
            {"categoria", by_rosa(delete_category, skirts)},
            {"la otra categoria", by_rosa(delete_category, coats)},
            {"movimiento", by_rosa(delete_movement, payment)},
            {"retiro", by_rosa(delete_cash_movement, withdrawal)},
            {"ingreso", by_rosa(delete_cash_movement, deposit)},
            {"corte", by_rosa(delete_shift, former)},
            {"ticket", by_rosa(delete_ticket, bought)},
            {"ticket a crédito", by_rosa(delete_ticket, credit)},
            {"cliente", by_rosa(delete_customer, marta)},
            {"paca", by_rosa(delete_pack, pack)},
            {"apartado", by_rosa(delete_layaway, layaway)},
        };
    }

    /// What a shop does meanwhile. Some of it is refused while something is in the bin.
    std::vector<Deed> changes() const
    {
        // The order counts: sales and payments need the open shift, so the cut comes after them,
        // and the new shift is opened only after the cut.
        return {
            {"goods",
             [this](Db& shop) { return register_stock_entry(shop, rosa, skirts, 5, 0, "", "").has_value(); }},
            {"a ticket",
             [this](Db& shop) {
                 return register_cash_sale(shop, rosa, open, piece(coats, "Abrigo"), {.cash = 100'00}).has_value();
             }},
            {"an instalment",
             [this](Db& shop) {
                 return register_layaway_payment(shop, rosa, open, layaway, 10'00, "efectivo").has_value();
             }},
            {"a layaway",
             [this](Db& shop) {
                 const auto made = create_layaway(shop, rosa, open, marta, piece(skirts, "Falda"), "2026-04-02",
                                                  50'00, "efectivo");
                 return made.has_value();
             }},
            {"a new name",
             [this](Db& shop) {
                 return save_customer(shop, rosa, {.id = marta, .name = "Marta Ruiz"}).has_value();
             }},
            {"a bale",
             [](Db& shop) { return record_pack_purchase(shop, rosa, "2026-03-05", 800'00, "").has_value(); }},
            {"a cut",
             [this](Db& shop) {
                 return close_shift(shop, rosa, everybodys_pin, {.shift_id = open, .counted = 600'00}).has_value();
             }},
            {"a shift", [](Db& shop) { return open_shift(shop, rosa, 0).has_value(); }},
        };
    }

    /// Carries them out at their minutes; returns which succeeded. With `only`, no others.
    static std::set<std::string_view> go_on(Db& shop, const std::vector<Deed>& deeds,
                                            const std::set<std::string_view>* only = nullptr)
    {
        std::set<std::string_view> done;
        int minute = 100;
        for (const Deed& deed : deeds) {
            // The minute advances for skipped deeds too. The ticket is at minute 102 whether or
            // not the goods came in, so both shops write the same times.
            at_minute(++minute);
            if ((!only || only->contains(deed.name)) && deed.act(shop))
                done.insert(deed.name);
        }
        return done;
    }

    /// The books without any number that a restore may change.
    static Texts read_books(Db& shop)
    {
        Texts books;
        // Names and times stand in for row numbers. LEFT JOIN keeps a row whose reference leads
        // nowhere; it then shows "-" and turns up as a difference. The leading word keeps lines of
        // different tables apart once they are sorted together.
        for (const std::string_view table : {
                 "SELECT 'usuario',name,role,active FROM users",
                 "SELECT 'categoria',name,price,stock,active,barcode FROM categories",
                 "SELECT 'cliente',name,active FROM customers",
                 "SELECT 'paca',created_at,amount FROM packs",
                 "SELECT 'turno',opened_at,closed_at,counted_cash,expected_cash,card_total FROM shifts",
                 "SELECT 'apartado',l.created_at,c.name,total,status FROM layaways l"
                 " LEFT JOIN customers c ON c.id=customer_id",
                 "SELECT 'ticket',s.created_at,s.kind,total,status,opened_at,c.name,u.name FROM sales s"
                 " LEFT JOIN shifts t ON t.id=shift_id LEFT JOIN customers c ON c.id=customer_id"
                 " LEFT JOIN users u ON u.id=s.user_id",
                 "SELECT 'prenda',s.created_at,description,qty,i.price,c.name FROM sale_items i"
                 " LEFT JOIN sales s ON s.id=sale_id LEFT JOIN categories c ON c.id=category_id",
                 "SELECT 'prenda apartada',l.created_at,description,qty,i.price,c.name FROM layaway_items i"
                 " LEFT JOIN layaways l ON l.id=layaway_id LEFT JOIN categories c ON c.id=category_id",
                 "SELECT 'monedero',w.created_at,amount,c.name,s.created_at FROM wallet w"
                 " LEFT JOIN customers c ON c.id=w.customer_id LEFT JOIN sales s ON s.id=sale_id",
                 "SELECT 'dinero',m.created_at,m.kind,method,amount,opened_at,c.name,"
                 " CASE WHEN m.kind LIKE '%apartado' THEN l.created_at ELSE s.created_at END FROM movements m"
                 " LEFT JOIN shifts t ON t.id=m.shift_id LEFT JOIN customers c ON c.id=m.customer_id"
                 " LEFT JOIN sales s ON s.id=m.ref_id LEFT JOIN layaways l ON l.id=m.ref_id",
             }) {
            // Gives lines such as "usuario|Olga|empleada|1|". Whatever is neither text nor
            // integer, NULL included, becomes "-".
            const auto join_columns = [](const Row& row) {
                std::string line;
                for (int column = 0; column < row.column_count(); ++column)
                    if (const SqlValue value = row.value(column);
                        const auto* text = std::get_if<std::string>(&value))
                        line += *text + "|";
                    else
                        line +=
                            (std::holds_alternative<Id>(value) ? std::to_string(std::get<Id>(value)) : "-") + "|";
                return line;
            };
            const Texts lines = shop.rows(table, join_columns).value();
            books.insert(books.end(), lines.begin(), lines.end());
        }
        // New numbers may change the order in which rows are read, and the set difference requires
        // sorted input.
        std::ranges::sort(books);
        return books;
    }

    /// Rows that only one of them has.
    static Texts differences(const Texts& one, const Texts& other)
    {
        Texts rows;
        // Repeats count: a line found twice in one and once in the other is reported once, so a
        // doubled row does not go unnoticed.
        std::ranges::set_symmetric_difference(one, other, std::back_inserter(rows));
        return rows;
    }

    /// What the one needs first, the refusal names, and it is the other.
    static void restore_both(Db& shop, Id first, Id second)
    {
        // An empty message means that the restore succeeded.
        const std::string refusal = message(restore_from_trash(shop, rosa, first));
        if (!refusal.empty()) {
            const auto label = shop.value<std::string>("SELECT label FROM trash WHERE id=?1", second).value();
            EXPECT_EQ(refusal, "Primero restaura «" + label + "», que también está en la papelera.");
        }
        // The second must come back at the first try, whether or not the first was refused. After
        // a refusal the first is tried again, now that what it needs is in place.
        EXPECT_EQ(message(restore_from_trash(shop, rosa, second)), "");
        if (!refusal.empty()) {
            EXPECT_EQ(message(restore_from_trash(shop, rosa, first)), "");
        }
    }

    const User olga{.id = 3, .name = "Olga", .role = "empleada"};
    // These have no value until the constructor's body sets them, in the order in which the things
    // happen.
    Id skirts, coats, marta, former, credit, layaway, open, payment, bought, withdrawal, deposit, pack;
};

TEST_F(Pairs, ComeBackInEitherOrder)
{
    int pairs = 0;
    // Twelve deletions give 132 ordered pairs of different things, since which one goes first can
    // change the outcome.
    for (const Deed& one : deletions())
        for (const Deed& other : deletions()) {
            SCOPED_TRACE(std::string(one.name) + ", " + std::string(other.name));
            at_minute(99);
            Db without = copy(db);
            // The order of the tests matters, because they also carry out the deletions. A pair is
            // dropped if either deletion is refused, or if the first did not leave exactly one
            // entry in the bin.
            if (one.name == other.name || !one.act(without) || count_unrestored_trash(without) != 1 ||
                !other.act(without))
                continue;
            const bool both_in_bin = count_unrestored_trash(without) == 2; // else the other was only switched off
            ++pairs;
            const std::set<std::string_view> done = go_on(without, changes());

            // go_on left the clock at minute 108; the comparison shop starts from the same minute
            // as the other.
            at_minute(99);
            Db never_deleted = copy(db);
            // Switching off is not undone by restoring the first entry, so the expected shop has
            // to have it as well.
            if (!both_in_bin)
                other.act(never_deleted);
            // Only what succeeded with the things in the bin is repeated. An instalment refused
            // because its layaway was deleted must not appear in the expected books, and whatever
            // did succeed has to succeed here too.
            EXPECT_EQ(go_on(never_deleted, changes(), &done), done);
            const Texts expected = read_books(never_deleted);

            // Copied before anything is restored, so that both orders start from the same bin.
            Db again = copy(without);
            if (both_in_bin) {
                // The fixture deletes nothing, so the entries are numbered by deletion: 1 is the
                // first thing, 2 the other.
                restore_both(without, 1, 2);
                restore_both(again, 2, 1);
            } else {
                EXPECT_EQ(message(restore_from_trash(again, rosa, 1)), "");
                EXPECT_EQ(message(restore_from_trash(without, rosa, 1)), "");
            }
            // Comparing the difference with an empty list makes a failure print just the rows that
            // differ, not both books.
            EXPECT_EQ(differences(read_books(without), expected), Texts{});
            EXPECT_EQ(differences(read_books(again), expected), Texts{});
        }
    // Pairs are dropped without a message, so this keeps the test from passing after comparing
    // hardly any.
    EXPECT_GT(pairs, 60);
}

} // namespace
} // namespace tendora
