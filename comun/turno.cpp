#include "comun/turno.h"

#include "comun/codigos.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// Amounts are added up here, not by SQL: one absurd movement would make SUM fail, and no shift could be cut.

Result<void> add_money_moved(Connection& db, CashSummary& summary, std::string_view condition,
                             std::span<const SqlValue> parameters)
{
    return db.each_row(
        fmt::format("SELECT kind, method, amount FROM movements WHERE {}", condition),
        [&](const Row& row) { add_movements(summary, row.text(0), row.text(1), row.integer(2)); }, parameters);
}

void add_sale(CashSummary& summary, std::string_view kind, std::string_view status, Cents total, Cents discount)
{
    if (status == SaleStatus::cancelled)
        ++summary.cancelled_count;
    if (status != SaleStatus::valid)
        return;
    summary.discounts = add_money(summary.discounts, discount);
    if (kind == SaleKind::cash) {
        ++summary.cash_sales_count;
        summary.cash_sales_total = add_money(summary.cash_sales_total, total);
    } else if (kind == SaleKind::credit) {
        summary.credit_sales_total = add_money(summary.credit_sales_total, total);
    }
}

Result<void> add_sales(Connection& db, CashSummary& summary, std::string_view condition,
                       std::span<const SqlValue> parameters)
{
    return db.each_row(
        fmt::format("SELECT kind, status, total, discount,"
                    " (SELECT COALESCE(SUM(discount),0) FROM sale_items WHERE sale_id=sales.id)"
                    " FROM sales WHERE {}",
                    condition),
        [&](const Row& row) {
            add_sale(summary, row.text(0), row.text(1), row.integer(2), add_money(row.integer(3), row.integer(4)));
        },
        parameters);
}

} // namespace

// No index leads from a shift to its tickets, and reading the tickets of five years takes too long for a screen.
// But tickets are numbered as they are sold: when a thousand in a row belong to shifts opened before this one, none
// of its own lies further back. Without that proof, all are read.
Result<std::int64_t> first_possible_sale(Connection& db, std::int64_t shift_id)
{
    const auto first = TRY(db.maybe_value<std::int64_t>(
        "SELECT MIN(sold.id) FROM (SELECT id, shift_id FROM sales ORDER BY id DESC LIMIT 1000 OFFSET 4000) sold"
        " JOIN shifts earlier ON earlier.id=sold.shift_id JOIN shifts mine ON mine.id=?1"
        " HAVING COUNT(*)=1000 AND MAX(earlier.id)<?1 AND MAX(earlier.opened_at)<mine.opened_at",
        shift_id));
    return first.value_or(0);
}

Result<void> add_shift(Connection& db, CashSummary& summary, std::int64_t shift_id)
{
    const auto opening = TRY(db.maybe_value<Cents>("SELECT opening_cash FROM shifts WHERE id=?1", shift_id));
    summary.opening_cash = add_money(summary.opening_cash, opening.value_or(0));
    TRY(add_money_moved(db, summary, "shift_id=?1", {{shift_id}}));
    const std::int64_t first_sale = TRY(first_possible_sale(db, shift_id));
    return add_sales(db, summary, "shift_id=?1 AND id>=?2", {{shift_id, first_sale}});
}

} // namespace tendora
