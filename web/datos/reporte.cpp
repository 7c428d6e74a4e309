/*
 * Builds the phones' sales report inside one read transaction, so that its blocks agree with each
 * other even if the till sells meanwhile. A scope, either days or a cashier's shift, becomes a
 * filter on `sales`, and a single pass over the matching tickets fills the tallies behind the
 * totals, methods, hours, days and cashiers. Products and layaways have queries of their own,
 * because they are counted from other tables.
 */
#include "web/datos/reporte.h"

#include "comun/codigos.h"
#include "web/base/textos.h"
#include "web/datos/alcance.h"
#include "web/datos/ventas.h"

#include <fmt/core.h>

#include <algorithm>
#include <map>

namespace tendora::web {
namespace {

// The distance between the first and the last day, so a filled list has at most 93 rows.
constexpr std::int64_t most_days_apart_to_fill = 92;

using ReportRows = std::vector<ReportRow>;

struct Tally {
    std::int64_t count = 0;
    Cents total = 0;

    void add(Cents amount)
    {
        ++count;
        total = add_money(total, amount);
    }

    /// One of the ways in which a ticket may have been paid.
    void add_part(Cents amount)
    {
        // Only a part above 0 counts as a ticket paid this way. One of 30000 with 10000 by card
        // counts once under card and once under cash.
        count += amount > 0;
        total = add_money(total, amount);
    }
};

/// All that one pass over the tickets gives.
struct SalesTallies {
    Tally sold, cancelled;
    Tally cash, card, transfer, wallet, exchange, on_credit, delivered;
    // The order of the maps matters: `list_by_hour` takes its first and last hour from the ends,
    // and days written year first sort by date as texts.
    std::map<std::int64_t, Tally> by_cashier;
    std::map<std::int64_t, Tally> by_hour;
    std::map<std::string, Tally> by_day;
};

/// Timestamps, compared as texts.
struct LayawayBounds {
    // Sorts after a timestamp such as "2026-03-05 10:00:00", so it serves as an open end.
    static constexpr std::string_view never = "9999";

    std::string from;
    std::string to;
    // Empty for everybody's layaways.
    std::optional<std::int64_t> user;
};

ReportRow make_report_row(std::string label, const Tally& tally)
{
    return {std::move(label), tally.count, tally.total, format_money(tally.total)};
}

// A key without sales gives a tally of zeros, which is how the gaps between hours and days get
// their rows.
template <class Key>
Tally tally_of(const std::map<Key, Tally>& tallies, const Key& key)
{
    const auto found = tallies.find(key);
    return found == tallies.end() ? Tally() : found->second;
}

// Takes the columns by position, so it must change together with the SELECT in `count_sales`. A
// ticket that is neither cancelled nor valid is left out of every tally.
void count_sale(SalesTallies& tallies, const Row& row)
{
    const std::string status = row.text(0);
    const Cents total = row.integer(1);
    if (status == SaleStatus::cancelled)
        tallies.cancelled.add(total);
    if (status != SaleStatus::valid)
        return;
    tallies.sold.add(total);
    tallies.by_cashier[row.integer(2)].add(total);
    tallies.by_day[row.text(3)].add(total);
    tallies.by_hour[row.integer(4)].add(total);

    const std::string kind = row.text(5);
    // A credit sale goes whole under its own method, any initial payment included, and so does a
    // delivered layaway; neither adds to cash or card.
    if (kind == SaleKind::credit) {
        tallies.on_credit.add(total);
    } else if (kind == SaleKind::layaway) {
        tallies.delivered.add(total);
    } else if (kind == SaleKind::cash) {
        // Cash is what the other four ways leave of the total, not what was handed over, so change
        // does not inflate it: 50000 with 20000 by card and 5000 from the wallet leaves 25000.
        Cents cash = total;
        int column = 6;
        // The same order as columns 6 to 9 of the query; a swap would put money under the wrong
        // method.
        for (Tally* other : {&tallies.card, &tallies.transfer, &tallies.wallet, &tallies.exchange}) {
            const Cents part = row.integer(column++);
            other->add_part(part);
            cash = subtract_money(cash, part);
        }
        tallies.cash.add_part(cash);
    }
}

Result<SalesTallies> count_sales(TillReader& till, const Filter& filter)
{
    SalesTallies tallies;
    // An hour that is not a number becomes 0 through the CAST, and MAX lifts a negative one to 0.
    // Where `credit_used` is missing, a constant 0 keeps column 9 in its place.
    TRY(till.each_row(
        fmt::format("SELECT s.status, s.total, s.user_id, substr(s.created_at,1,10),"
                    " MAX(0, CAST(substr(s.created_at,12,2) AS INTEGER)), s.kind,"
                    " s.card, s.transfer, s.wallet_used, {} FROM sales s WHERE {}",
                    till.has_credit_used ? "s.credit_used" : "0", filter.clause),
        [&](const Row& row) { count_sale(tallies, row); }, filter.values));
    return tallies;
}

Result<ReportRows> list_by_cashier(TillReader& till, const SalesTallies& tallies)
{
    ReportRows rows;
    for (const auto& [user, tally] : tallies.by_cashier) {
        const auto name = TRY(till.maybe_value<std::string>("SELECT name FROM users WHERE id=?1", user));
        rows.push_back(make_report_row(name.value_or("—"), tally));
    }
    // The greatest total comes first; equal totals stay in the order of user ids that the map
    // gave.
    std::ranges::stable_sort(rows, std::greater(), &ReportRow::total);
    return rows;
}

/// Lines without a category are told apart by their description.
Result<ReportRows> list_by_product(TillReader& till, const Filter& filter)
{
    // CROSS JOIN makes SQLite go through the tickets first and then look up their lines. Lines are
    // grouped by category id, so two categories with the same name stay apart, and one that is
    // gone from `categories` shows the description of a line instead.
    return till.rows(
        fmt::format("SELECT COALESCE((SELECT name FROM categories WHERE id=i.category_id), i.description),"
                    " SUM(i.qty), SUM(i.qty*i.price - i.discount)"
                    " FROM sales s CROSS JOIN sale_items i ON i.sale_id=s.id WHERE {} AND s.status='ok'"
                    " GROUP BY COALESCE(i.category_id, i.description) ORDER BY 2 DESC, 3 DESC",
                    filter.clause),
        [](const Row& row) { return make_report_row(row.text(0), {row.integer(1), row.integer(2)}); },
        filter.values);
}

ReportRows list_by_method(const SalesTallies& tallies)
{
    ReportRows rows{
        make_report_row("Efectivo", tallies.cash),
        make_report_row("Tarjeta", tallies.card),
        make_report_row("Transferencia", tallies.transfer),
        make_report_row("Monedero de clientes", tallies.wallet),
        make_report_row("Saldo a favor (cambios)", tallies.exchange),
        make_report_row("Crédito", tallies.on_credit),
        make_report_row("Apartados entregados", tallies.delivered),
    };
    std::erase_if(rows, [](const ReportRow& row) { return row.total == 0; });
    return rows;
}

/// From the first hour with sales to the last, without gaps.
ReportRows list_by_hour(const std::map<std::int64_t, Tally>& hours)
{
    ReportRows rows;
    if (hours.empty())
        return rows;
    // Sales only at 9 and at 12 give four rows, with zeros at 10 and 11.
    for (std::int64_t hour = hours.begin()->first; hour <= hours.rbegin()->first; ++hour) {
        // The date only completes a timestamp for `time_text_12h`; the minutes are cut out because
        // the row stands for the whole hour.
        std::string label = time_text_12h(fmt::format("2000-01-01 {:02}:00:00", hour));
        rows.push_back(make_report_row(label.erase(label.find(":00"), 3), tally_of(hours, hour)));
    }
    return rows;
}

/// Up to three months, every day is listed; else only those with sales.
ReportRows list_by_day(const std::map<std::string, Tally>& days, const Scope& scope)
{
    ReportRows rows;
    const auto* period = std::get_if<Days>(&scope);
    // A shift has no calendar days to fill in, so it is listed this way too.
    if (!period || period->last > add_days(period->first, most_days_apart_to_fill)) {
        for (const auto& [day, tally] : days)
            rows.push_back(make_report_row(day_text_to_display(day), tally));
        return rows;
    }
    for (std::int64_t number = days_from_epoch(period->first); number <= days_from_epoch(period->last); ++number) {
        const Date day = date_from_days(number);
        // The key must be spelled like the first ten characters of `created_at`, or a day with
        // sales would show zeros.
        rows.push_back(
            make_report_row(fmt::format("{:02}/{:02}", day.day, day.month), tally_of(days, to_stored_day(day))));
    }
    return rows;
}

Result<LayawayBounds> find_layaway_bounds(TillReader& till, const Scope& scope)
{
    if (const auto* days = std::get_if<Days>(&scope))
        return LayawayBounds{days->from(), days->to(), std::nullopt};
    const auto& [shift, cashier] = std::get<ShiftScope>(scope);
    const auto opened_at = TRY(till.maybe_value<std::string>("SELECT opened_at FROM shifts WHERE id=?1", shift));
    // A shift that is not found gets this text as both bounds, which leaves the layaway block with
    // zeros; one that is found runs from its opening without an end.
    const std::string never(LayawayBounds::never);
    return LayawayBounds{opened_at.value_or(never), never, cashier};
}

Result<ReportRows> build_layaway_block(TillReader& till, const LayawayBounds& bounds)
{
    struct Figure {
        const char* label;
        std::string_view amount, table, condition, time;
    };
    // The first two go by when the entry was made, the last two by when the layaway was closed, so
    // one created and delivered in the same period appears in both rows.
    constexpr Figure figures[] = {
        {"Creados", "total", "layaways", "TRUE", "created_at"},
        {"Abonos recibidos", "amount", "movements", "kind='apartado'", "created_at"},
        {"Liquidados (entregados)", "total", "layaways", "status='liquidado'", "closed_at"},
        {"Cancelados", "total", "layaways", "status='cancelado'", "closed_at"},
    };
    ReportRows rows;
    for (const Figure& figure : figures) {
        // Names of columns and tables cannot be bound, so they come from the constants above. A
        // null ?3 switches the condition on the user off.
        const Tally tally = TRY(till.row(
            fmt::format("SELECT COUNT(*), COALESCE(SUM({}),0) FROM {}"
                        " WHERE {} AND {} BETWEEN ?1 AND ?2 AND (?3 IS NULL OR user_id=?3)",
                        figure.amount, figure.table, figure.condition, figure.time),
            [](const Row& row) { return Tally{row.integer(0), row.integer(1)}; }, bounds.from, bounds.to,
            bounds.user));
        rows.push_back(make_report_row(figure.label, tally));
    }
    return rows;
}

ReadResult<ReportAnswer> build_web_sales_report(TillReader& till, const Scope& scope, std::string_view caption)
{
    const Filter filter = TRY(sales_scope_filter(till, scope));
    const SalesTallies tallies = TRY(count_sales(till, filter));
    const LayawayBounds bounds = TRY(find_layaway_bounds(till, scope));
    ReportAnswer report{.periodo_texto = std::string(caption),
                        .total_texto = format_money(tallies.sold.total),
                        .total = tallies.sold.total,
                        .tickets = tallies.sold.count,
                        .promedio_texto = format_money(average_ticket(tallies.sold.total, tallies.sold.count)),
                        .canceladas = tallies.cancelled.count,
                        .canceladas_texto = format_money(tallies.cancelled.total),
                        .por_metodo = list_by_method(tallies),
                        .por_hora = list_by_hour(tallies.by_hour),
                        .por_dia = list_by_day(tallies.by_day, scope)};
    report.por_cajero = TRY(list_by_cashier(till, tallies));
    report.por_producto = TRY(list_by_product(till, filter));
    report.apartados = TRY(build_layaway_block(till, bounds));
    return report;
}

} // namespace

ReadResult<ReportAnswer> load_sales_report_answer(TillReader& till, const std::optional<ReportPeriod>& period,
                                                  std::int64_t user)
{
    const auto reading = TRY(ReadTransaction::begin(till));
    if (period)
        return build_web_sales_report(till, Days{period->start, period->end}, period->caption);
    const ShiftScope scope = TRY(find_cashier_scope(till, user));
    ReportAnswer report = TRY(build_web_sales_report(till, scope, own_sales_caption));
    report.solo_mi_turno = true;
    // Lets the phone tell a shift without sales from no open shift.
    report.turno_abierto = scope.shift != ShiftScope::none_open;
    return report;
}

} // namespace tendora::web
