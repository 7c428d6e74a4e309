/*
 * Builds the sales report of a period from movements, tickets, lines, cancellations and bales, in
 * one read transaction. The steps share the report and a map of sellers by user id: tickets create
 * the sellers, lines add their discounts, cancellations only touch sellers already there, and
 * list_sellers then moves them into the report. Weeks and months are added up from the days, so
 * they come after the tickets. The functions at the end derive totals from a finished report or
 * cash summary.
 */
#include "db/reportes/ventas.h"

#include "comun/codigos.h"
#include "comun/fechas.h"
#include "db/reportes/pacas.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <unordered_map>

// Each table is read once, in the order of its index, and added up here: a query for each figure, with its own
// sorting, would take seconds over five years.

namespace tendora {
namespace {

// `first` only points to the caller's text, which has to outlive the period; `last` is made here
// and so is owned.
struct Period {
    std::string_view first; ///< a bare day sorts before all its timestamps
    std::string last;
};

using SalesByUser = std::map<Id, EmployeeSales>;

void add_to(Cents& sum, Cents amount)
{
    sum = add_money(sum, amount);
}

/// Keys arrive in ascending order.
void add_to_series(std::vector<SeriesPoint>& series, std::string_view key, std::int64_t count, Cents total)
{
    // Only the last point is compared. A key that came back after another one would open a second
    // point instead of adding to its first.
    if (series.empty() || series.back().key != key)
        series.push_back({.key = std::string(key)});
    series.back().count += count;
    add_to(series.back().total, total);
}

// A kind other than these three is added to none of the sums, though the ticket still counts for
// its seller and its day.
void add_by_kind(SalesReport& report, std::string_view kind, Cents total)
{
    if (kind == SaleKind::cash) {
        ++report.summary.cash_sales_count;
        add_to(report.summary.cash_sales_total, total);
    } else if (kind == SaleKind::credit) {
        ++report.credit_sales_count;
        add_to(report.summary.credit_sales_total, total);
    } else if (kind == SaleKind::layaway) {
        ++report.delivered_layaways_count;
        add_to(report.delivered_layaways_total, total);
    }
}

Result<void> add_movements_of(Db& db, const Period& period, CashSummary& summary)
{
    // Goes by the day the money moved, so a payment made now on an older debt belongs to this
    // period.
    return db.each_row(
        "SELECT kind, method, amount FROM movements WHERE created_at>=?1 AND created_at<=?2",
        [&](const Row& row) { add_movements(summary, row.text(0), row.text(1), row.integer(2)); }, period.first,
        period.last);
}

Result<void> add_tickets(Db& db, const Period& period, SalesReport& report, SalesByUser& sellers)
{
    // The order by time is what add_to_series depends on for the days.
    return db.each_row(
        "SELECT user_id, status, total, discount, kind, substr(created_at,1,10) FROM sales"
        " WHERE created_at>=?1 AND created_at<=?2 ORDER BY created_at",
        [&](const Row& row) {
            // Made for cancelled tickets too, so somebody whose tickets were all cancelled is
            // still listed, with a total of 0.
            EmployeeSales& seller = sellers[row.integer(0)];
            const std::string status = row.text(1);
            const Cents total = row.integer(2);
            if (status == SaleStatus::cancelled) {
                // Counted by the day the ticket was made, whereas add_cancellations goes by the
                // day it was cancelled. The two can differ for the same period.
                ++report.summary.cancelled_count;
                add_to(report.cancelled_total, total);
            } else if (status == SaleStatus::valid) {
                ++seller.tickets;
                add_to(seller.total, total);
                // The discount on the ticket as a whole; those on single lines are added to the
                // same figure by add_lines.
                add_to(seller.discounts, row.integer(3));
                add_by_kind(report, row.text(4), total);
                add_to_series(report.by_day, row.text(5), 1, total);
            }
        },
        period.first, period.last);
}

Result<void> add_lines(Db& db, const Period& period, SalesReport& report, SalesByUser& sellers)
{
    // The empty key gathers the lines that have no category.
    std::unordered_map<std::optional<Id>, CategorySales> categories;
    TRY(db.each_row(
        "SELECT i.category_id, i.qty, i.price, i.discount, s.user_id FROM sales s"
        " JOIN sale_items i ON i.sale_id=s.id WHERE s.created_at>=?1 AND s.created_at<=?2 AND s.status='ok'",
        [&](const Row& row) {
            CategorySales& category = categories[row.maybe_integer(0)];
            const std::int64_t pieces = row.integer(1);
            const Cents discount = row.integer(3);
            add_to(category.pieces, pieces);
            // Three pieces at 100 with a discount of 20 give 280. A discount on the whole ticket
            // is not spread over its lines, so it does not lower any category.
            add_to(category.amount, subtract_money(multiply_money(row.integer(2), pieces), discount));
            if (discount != 0)
                add_to(sellers[row.integer(4)].discounts, discount);
        },
        period.first, period.last));

    for (auto& [id, category] : categories) {
        // Asked once for each category, after all the lines are read. An empty id matches no row,
        // since nothing equals NULL in SQL, and falls back to the same name as a category that is
        // gone.
        const auto name = TRY(db.maybe_value<std::string>("SELECT name FROM categories WHERE id=?1", id));
        category.id = id;
        category.name = name.value_or("Precio libre");
        report.by_category.push_back(std::move(category));
    }
    // The amounts and pieces are swapped between the sides and the names are not: highest amount
    // first, then most pieces, then names from A to Z.
    std::ranges::sort(report.by_category, [](const CategorySales& a, const CategorySales& b) {
        return std::tie(b.amount, b.pieces, a.name) < std::tie(a.amount, a.pieces, b.name);
    });
    return {};
}

/// Who sold nothing in the period is not listed for a cancellation.
Result<void> add_cancellations(Db& db, const Period& period, SalesByUser& sellers)
{
    return db.each_row(
        "SELECT cancelled_by, total FROM sales"
        " WHERE cancelled_at>=?1 AND cancelled_at<=?2 AND cancelled_by IS NOT NULL",
        [&](const Row& row) {
            // Uses find because the brackets would create a seller for whoever cancelled. The
            // cancellation is credited to the person who made it, not to the one who sold the
            // ticket.
            if (const auto seller = sellers.find(row.integer(0)); seller != sellers.end()) {
                ++seller->second.cancellations;
                add_to(seller->second.cancelled_amount, row.integer(1));
            }
        },
        period.first, period.last);
}

Result<void> list_sellers(Db& db, SalesByUser sellers, SalesReport& report)
{
    for (auto& [id, seller] : sellers) {
        // Added before the user is looked up, so the discounts of a seller who cannot be found
        // still count in the summary.
        add_to(report.summary.discounts, seller.discounts);
        if (const auto user = TRY(find_user(db, id))) {
            seller.name = user->name;
            report.by_employee.push_back(std::move(seller));
        }
    }
    // Sellers with equal totals stay in the order of their ids, which is that of the map.
    std::ranges::stable_sort(report.by_employee, std::greater{}, &EmployeeSales::total);
    return {};
}

void add_weeks_and_months(SalesReport& report)
{
    for (const SeriesPoint& day : report.by_day) {
        const auto date = parse_stored_day(day.key);
        // A week is named by its Monday, which may lie before the period: Friday 2026-05-01 goes
        // to 2026-04-27. Only the days within the period are added to it. The days ascend, and so
        // do these keys.
        add_to_series(report.by_week, date ? to_stored_day(monday_of(*date)) : day.key, day.count, day.total);
        // The first seven characters are the year and month, as in "2026-05".
        add_to_series(report.by_month, day.key.substr(0, 7), day.count, day.total);
    }
}

} // namespace

Result<SalesReport> build_sales_report(Db& db, const User& user, std::string_view from, std::string_view to)
{
    TRY(require_permission(db, user, Permission::Reports));
    const auto reading = TRY(ReadTransaction::begin(db));
    const Period period{from, end_of_day(to)};
    SalesReport report;
    SalesByUser sellers;
    TRY(add_movements_of(db, period, report.summary));
    TRY(add_tickets(db, period, report, sellers));
    TRY(add_lines(db, period, report, sellers));
    TRY(add_cancellations(db, period, sellers));
    // The map is given away here, so whatever adds to the sellers has to come before.
    TRY(list_sellers(db, std::move(sellers), report));
    add_weeks_and_months(report);
    // Bales are stored with a bare day, so they take the two days as given and not the timestamps
    // of the period.
    std::tie(report.packs_count, report.packs_total) = TRY(sum_packs(db, from, to));
    return report;
}

// A credit sale counts in full when it is made and a layaway when it is delivered, however much
// has been paid. Cancelled tickets are in none of the three sums.
Cents total_sold(const SalesReport& report)
{
    return add_money(add_money(report.summary.cash_sales_total, report.summary.credit_sales_total),
                     report.delivered_layaways_total);
}

// Sets the sales against the bales bought in the same period, whether or not those are sold or
// paid: 700 sold and 500 spent on bales give 200.
Cents total_profit(const SalesReport& report)
{
    return subtract_money(total_sold(report), report.packs_total);
}

// What actually came in, as cash, card and transfer in that order. Unlike total_sold, it counts
// credits and layaways by their payments, so the two can differ for the same period.
MoneyIn money_in(const CashSummary& summary)
{
    const auto sum = [](Cents a, Cents b, Cents c) { return add_money(add_money(a, b), c); };
    return {sum(summary.sales_cash, summary.credit_payments_cash, summary.layaway_payments_cash),
            sum(summary.sales_card, summary.credit_payments_card, summary.layaway_payments_card),
            sum(summary.sales_transfer, summary.credit_payments_transfer, summary.layaway_payments_transfer)};
}

} // namespace tendora
