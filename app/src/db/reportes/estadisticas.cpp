/*
 * Spreads the valid tickets of a period over weekdays and hours, sets them beside the days just
 * before, and counts layaways by their present status. Both public functions check the permission
 * first and then run their queries inside one read transaction, so that the figures agree with
 * each other. A single SalesStats is passed along and filled in steps: the dates of the previous
 * period have to be in it before add_previous_period runs, because that is where it reads them.
 */
#include "db/reportes/estadisticas.h"

#include "comun/fechas.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

namespace tendora {
namespace {

// weekday() counts from Monday as 0 and the array starts on Sunday, so Monday goes to 1 and
// Sunday, (6 + 1) % 7, to 0.
WeekdaySales& weekday_of(SalesStats& stats, Date date)
{
    return stats.by_weekday[static_cast<std::size_t>((weekday(date) + 1) % 7)];
}

Result<void> add_tickets(Db& db, std::string_view from, std::string_view to, SalesStats& stats)
{
    // Sorted by hour, and an hour enters only with its first ticket; by_hour gets both its order
    // and its gaps from this.
    std::map<int, HourSales> hours;
    TRY(db.each_row(
        "SELECT created_at, total FROM sales WHERE created_at>=?1 AND created_at<=?2 AND status='ok'",
        [&](const Row& row) {
            const Cents total = row.integer(1);
            const auto count_in = [&](auto& sum) {
                ++sum.count;
                sum.total = add_money(sum.total, total);
            };
            ++stats.tickets;
            stats.total = add_money(stats.total, total);
            // A ticket whose timestamp cannot be parsed still counts in the totals, but in no
            // weekday or hour.
            if (const std::optional<DateTime> sold = parse_stored_timestamp(row.text(0))) {
                count_in(weekday_of(stats, sold->date));
                count_in(hours[sold->hour]);
            }
        },
        from, end_of_day(to)));
    for (const auto& [hour, sum] : hours)
        stats.by_hour.push_back({hour, sum.count, sum.total});
    // A query of its own: joined with its lines, a ticket of three lines would have its total
    // added three times.
    stats.pieces =
        TRY(db.value<std::int64_t>("SELECT COALESCE(SUM(i.qty),0) FROM sales s JOIN sale_items i ON i.sale_id=s.id"
                                   " WHERE s.created_at>=?1 AND s.created_at<=?2 AND s.status='ok'",
                                   from, end_of_day(to)));
    return {};
}

Result<void> add_previous_period(Db& db, SalesStats& stats)
{
    const std::string end = end_of_day(stats.previous_to);
    std::tie(stats.previous_tickets, stats.previous_total) = TRY(db.row(
        "SELECT COUNT(*), COALESCE(SUM(total),0) FROM sales WHERE created_at>=?1 AND created_at<=?2"
        " AND status='ok'",
        [](const Row& row) { return std::pair(row.integer(0), row.integer(1)); }, stats.previous_from, end));
    // Lines without a category form one group, "Precio libre", with no id. The plus sign before
    // category_id keeps SQLite from using an index on that column for the grouping.
    return db.each_row(
        "SELECT COALESCE((SELECT name FROM categories WHERE id=i.category_id),'Precio libre'),"
        " SUM(i.qty*i.price-i.discount), SUM(i.qty), i.category_id"
        " FROM sales s JOIN sale_items i ON i.sale_id=s.id"
        " WHERE s.created_at>=?1 AND s.created_at<=?2 AND s.status='ok' GROUP BY +i.category_id",
        [&](const Row& row) {
            stats.previous_by_category.push_back({row.text(0), row.integer(1), row.maybe_integer(3)});
            stats.previous_pieces += row.integer(2);
        },
        stats.previous_from, end);
}

} // namespace

Result<SalesStats> build_sales_statistics(Db& db, const User& user, std::string_view from, std::string_view to)
{
    TRY(require_permission(db, user, Permission::Reports));
    const std::optional<Date> first = parse_stored_day(from);
    const std::optional<Date> last = parse_stored_day(to);
    if (!first || !last)
        return invalid("Fechas no válidas.");
    // Both ends count: from the 1st to the 31st is 31 days. When `to` comes before `from`, this is
    // zero or negative.
    const std::int64_t days = days_from_epoch(*last) - days_from_epoch(*first) + 1;

    SalesStats stats;
    // With 31 days from May 1 the previous period is March 31 to April 30. A backwards period is
    // compared with one day, the day before `from`.
    stats.previous_from = to_stored_day(add_days(*first, -std::max<std::int64_t>(days, 1)));
    stats.previous_to = to_stored_day(add_days(*first, -1));
    // Each of the first seven days stands for its weekday, which returns every seven days. Of 31
    // days, the third (day = 2) gives 35 / 7 = 5 and the fourth 34 / 7 = 4. A shorter period
    // leaves the other weekdays at 0.
    for (std::int64_t day = 0; day < std::min<std::int64_t>(days, 7); ++day)
        weekday_of(stats, add_days(*first, day)).days = (days - day + 6) / 7;
    const auto reading = TRY(ReadTransaction::begin(db));
    TRY(add_tickets(db, from, to, stats));
    TRY(add_previous_period(db, stats));
    return stats;
}

Result<LayawayStats> count_layaways_by_status(Db& db, const User& user, std::string_view from, std::string_view to)
{
    TRY(require_permission(db, user, Permission::Reports));
    const auto reading = TRY(ReadTransaction::begin(db));
    LayawayStats stats = TRY(db.row(
        "SELECT COUNT(*), COALESCE(SUM(total),0), COALESCE(SUM(status='liquidado'),0),"
        " COALESCE(SUM(status='cancelado'),0), COALESCE(SUM(status='activo'),0) FROM layaways"
        " WHERE created_at>=?1 AND created_at<=?2",
        [](const Row& row) {
            return LayawayStats{row.integer(0), row.integer(1), row.integer(2), row.integer(3), row.integer(4), {}};
        },
        from, end_of_day(to)));
    // Chosen by the day of closing, so these are not the same layaways as above. Cutting the
    // timestamps to the day counts calendar days: made one evening and settled the next morning is
    // 1. COUNT(days) skips those whose dates give NULL.
    const auto [settled, days] = TRY(db.row(
        "SELECT COUNT(days), COALESCE(SUM(days),0) FROM"
        " (SELECT CAST(julianday(substr(closed_at,1,10))-julianday(substr(created_at,1,10)) AS INTEGER) AS days"
        "  FROM layaways WHERE status='liquidado' AND closed_at>=?1 AND closed_at<=?2)",
        [](const Row& row) { return std::pair(row.integer(0), row.integer(1)); }, from, end_of_day(to)));
    // With none settled the average stays empty instead of becoming 0.
    if (settled > 0)
        stats.avg_days_to_settle = static_cast<double>(days) / static_cast<double>(settled);
    return stats;
}

} // namespace tendora
