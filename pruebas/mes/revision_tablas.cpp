/// The store's rows against the book, read with plain SQL.
#include "pruebas/mes/mes.h"

#include <utility>

namespace tendora::model {
namespace {

// Joins the columns into one text per record: {"id", "stock"} becomes ''||id||' | '||stock. In SQL
// one NULL makes the whole text NULL, so columns that may be empty must be wrapped in IFNULL. The
// source may also carry an alias or a WHERE.
void expect_table(Month& month, std::string_view from, const Texts& columns, Texts booked)
{
    const std::string query = fmt::format("SELECT ''||{} FROM {}", fmt::join(columns, "||' | '||"), from);
    expect_rows(fmt::format("The table {}", from), month.tables.values<std::string>(query).value(),
                std::move(booked));
}

// Records in the book's bin are skipped, since their rows are expected to be gone from the table.
Texts rows_for(const auto& records, auto&& row_for)
{
    Texts rows;
    for (const auto& record : records)
        if (!record.bin)
            rows.push_back(row_for(record));
    return rows;
}

// Yields two values, the time and the name, so it has to face two columns in the query.
std::string stamp(const Stamp& made)
{
    return row(to_stored_timestamp(made.at), made.by);
}

// No record gives 0, the value that IFNULL(...,0) puts in its place on the SQL side.
Id number_of(const Record* record)
{
    return record ? record->number : 0;
}

// Looks up the name for the row's own user_id, so it only works on tables that have that column.
const std::string user = "(SELECT name FROM users WHERE id=user_id)";

void check_tickets(Month& month)
{
    const auto ticket_row = [](const Ticket& ticket) {
        const Cents total = total_of(ticket.cart);
        // The sum of the items is before the ticket's discount: a total of 45000 with 5000 off
        // must have items worth 50000. The cash is net of the change given back.
        return row(ticket.number, ticket.turn->number, stamp(ticket.made), ticket.kind, number_of(ticket.client),
                   total, total + ticket.cart.discount, ticket.paid[Cash], ticket.paid[Card], ticket.paid[Transfer],
                   ticket.from_wallet, ticket.from_exchange, ticket.cancelled ? "cancelada" : "ok");
    };
    expect_table(month, "sales",
                 {"id", "shift_id", "created_at", user, "kind", "IFNULL(customer_id,0)", "total",
                  "(SELECT IFNULL(SUM(qty*price-discount),0) FROM sale_items WHERE sale_id=sales.id)",
                  "(cash-change_given)", "card", "transfer", "wallet_used", "credit_used", "status"},
                 rows_for(month.book.tickets, ticket_row));
    // No rows are booked, so any item left behind by a removed sale shows up as a difference.
    expect_table(month, "sale_items WHERE sale_id NOT IN (SELECT id FROM sales)", {"id"}, {});
    expect_table(month, "layaways", {"id", "created_at", user, "customer_id", "total", "status"},
                 rows_for(month.book.holds, [](const Hold& hold) {
                     return row(hold.number, stamp(hold.made), hold.client->number, total_of(hold.cart),
                                hold.status);
                 }));
}

void check_money(Month& month)
{
    // Indexed by the value of the reason, so the names must keep the order in which Reason
    // declares them.
    static constexpr std::array kinds{"venta",  "cancelacion", "abono_credito", "apartado", "devolucion_apartado",
                                      "retiro", "ingreso"};
    // The table's amounts carry no sign, hence the absolute value. The two numbers are added
    // because a missing ticket or layaway counts as 0, which relies on at most one being set.
    const auto movement_row = [](const Money& money) {
        return row(money.turn->number, stamp(money.made), kinds[std::to_underlying(money.reason)],
                   method_names[money.method], std::abs(money.amount),
                   number_of(money.ticket) + number_of(money.hold));
    };
    expect_table(month, "movements",
                 {"shift_id", "created_at", user, "kind", "method", "amount", "IFNULL(ref_id,0)"},
                 rows_for(month.book.money, movement_row));

    const auto shift_row = [&](const Turn& shift) {
        const Extract of = month.book.extract(shift);
        // A closed shift yields five values and an open one the single word "open".
        const std::string cut = shift.open ? "open"
                                           : row(shift.opening + of.cash_gained(), of.taken(Card),
                                                 of.taken(Transfer), shift.counted, shift.left);
        return row(shift.number, stamp(shift.made), shift.opening, cut);
    };
    // The IFNULL is spread over five entries on purpose: joined, they form one expression,
    // IFNULL(expected_cash||' | '||...||fondo_left,'open'). A shift that has not been cut has a
    // NULL among them, so the whole tail becomes "open".
    expect_table(month, "shifts",
                 {"id", "opened_at", user, "opening_cash", "IFNULL(expected_cash", "card_total", "transfer_total",
                  "counted_cash", "fondo_left,'open')"},
                 rows_for(month.book.turns, shift_row));
}

void check_customers(Month& month)
{
    // Customers who are no longer listed are compared as well, with 0 expected as their active
    // mark.
    Texts rows;
    for (const Client& client : month.book.clients)
        rows.push_back(row(client.number, name_of(client), int(is_listed(client)), client.limit,
                           month.book.debt(client), month.book.wallet(client).balance));
    // The debt and the wallet are added up from the sales, movements and wallet rows. The alias c
    // ties those subqueries to the customer at hand.
    expect_table(month, "customers c",
                 {"id", "name", "active", "credit_limit",
                  "((SELECT IFNULL(SUM(total),0) FROM sales WHERE customer_id=c.id AND kind='credito')"
                  "-(SELECT IFNULL(SUM(amount),0) FROM movements WHERE customer_id=c.id AND kind='abono_credito'))",
                  "(SELECT IFNULL(SUM(amount),0) FROM wallet WHERE customer_id=c.id)"},
                 rows);
}

void check_the_rest(Month& month)
{
    const Ledger& book = month.book;
    Texts stock, bin, days_paid;
    for (const auto& category : book.stock_table())
        stock.push_back(row(category[0], category[1]));
    // Takes in any further category that still has stock. The book has no row for it, so it would
    // show up as a difference.
    expect_table(month, fmt::format("categories WHERE id<={} OR stock<>0", category_count), {"id", "stock"}, stock);
    // Entries in the bin are numbered from 1, while the deletions are indexed from 0.
    for (const Id entry : book.bin)
        bin.push_back(row(entry, stamp(book.deletions[entry - 1])));
    expect_table(month, "trash WHERE restored_at IS NULL", {"id", "created_at", user}, bin);

    expect_table(month, "packs", {"id", "amount", "owed"},
                 rows_for(book.bales, [](const Bale& bale) { return row(bale.number, bale.price, bale.owed); }));
    // Used for both wages and overtime, so the name compared is that of the person paid.
    const auto pay_row = [](const Pay& pay) {
        return row(to_stored_timestamp(pay.made.at), pay.payee, pay.amount);
    };
    expect_table(month, "payroll", {"paid_at", user, "total"}, rows_for(book.wages, pay_row));
    // A default date marks a wage that is not tied to a day worked, which has no attendance to
    // compare.
    for (const Pay& wage : book.wages)
        if (wage.worked != Date())
            days_paid.push_back(to_stored_day(wage.worked));
    expect_table(month, "attendance WHERE payroll_id>0", {"day"}, days_paid);
    expect_table(month, "overtime", {"created_at", user, "pay"}, rows_for(book.overtime, pay_row));
}

} // namespace

void check_tables(Month& month)
{
    check_tickets(month);
    check_money(month);
    check_customers(month);
    check_the_rest(month);
}

} // namespace tendora::model
