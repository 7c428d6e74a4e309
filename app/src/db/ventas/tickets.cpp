/*
 * Reads tickets back from the database. The functions that return sales go through collect_sales,
 * which joins the names of cashier and customer and lets its caller add the filter, order and
 * limit. get_sale_detail adds the lines to one ticket, and require_sale turns a missing ticket
 * into an error.
 */
#include "comun/fechas.h"
#include "db/ventas/ventas.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// The positions follow the SELECT list in collect_sales; a column added or moved there has to
// change here too.
Sale map_sale_row(const Row& row)
{
    return {
        .id = row.integer(0),
        .created_at = row.text(1),
        .cashier_name = row.text(2),
        .customer_name = row.text(3),
        .kind = row.text(4),
        .total = row.integer(5),
        .cash = row.integer(6),
        .card = row.integer(7),
        .change_given = row.integer(8),
        .discount = row.integer(9),
        .status = row.text(10),
        .cancel_reason = row.text(11),
        .canceller_name = row.text(12),
        .credit_used = row.integer(13),
        .customer_id = row.maybe_integer(14),
        .transfer = row.integer(15),
        .wallet_used = row.integer(16),
    };
}

StoredLine read_stored_line(const Row& row)
{
    return {row.integer(0), {row.maybe_integer(1), row.text(2), row.integer(3), row.integer(4), row.integer(5)}};
}

} // namespace

// An unknown number is an empty optional, not an error, so callers can tell it from a failed
// query.
Result<std::optional<SaleDetail>> get_sale_detail(Db& db, Id id)
{
    auto found = TRY(collect_sales(db, "WHERE s.id=?1", {{id}}));
    if (found.empty())
        return std::nullopt;
    SaleDetail detail{.sale = std::move(found.front()), .items = {}};
    auto lines = TRY(load_sale_lines_with_ids(db, id));
    for (StoredLine& line : lines)
        detail.items.push_back(std::move(line.item));
    return detail;
}

AppError make_sale_not_found_error(Id id)
{
    return not_found(fmt::format("el ticket {}", id)).error();
}

Result<SaleDetail> require_sale(Db& db, Id id)
{
    auto detail = TRY(get_sale_detail(db, id));
    if (!detail)
        return std::unexpected(make_sale_not_found_error(id));
    return std::move(*detail);
}

// Ordering by id returns the lines in the order they were stored, so a line keeps its place from
// one reading to the next.
Result<std::vector<StoredLine>> load_sale_lines_with_ids(Db& db, Id sale_id)
{
    return db.rows(
        "SELECT id,category_id,description,qty,price,discount FROM sale_items WHERE sale_id=?1 ORDER BY id",
        read_stored_line, sale_id);
}

// Times are compared as texts. A bare "2026-01-02" sorts before "2026-01-02 10:00:00", so the
// first day counts from its start, while the last one has to be stretched to its end.
Result<std::vector<Sale>> list_sales(Db& db, std::string_view first_day, std::string_view last_day)
{
    // The sub-select spares the reading of whole rows: of a long period, only the newest are wanted.
    return collect_sales(db,
                         "WHERE s.id IN (SELECT id FROM sales WHERE created_at>=?1 AND created_at<=?2)"
                         " ORDER BY s.id DESC LIMIT ?3",
                         {{std::string(first_day), end_of_day(last_day), std::int64_t{most_listed_sales}}});
}

Result<std::vector<Sale>> list_latest_sales(Db& db, std::int64_t count)
{
    return collect_sales(db, "ORDER BY s.id DESC LIMIT ?1", {{count}});
}

// The clauses are pasted in after the joins, so values belong in the parameters. The LEFT JOIN
// keeps tickets without a customer, whose name then reads as empty. Without an ORDER BY in the
// clauses the order is not fixed.
Result<std::vector<Sale>> collect_sales(Db& db, std::string_view clauses, std::span<const SqlValue> parameters)
{
    const std::string sql = fmt::format(
        "SELECT s.id, s.created_at, u.name, COALESCE(c.name,''), s.kind, s.total, s.cash, s.card, s.change_given,"
        " s.discount, s.status, s.cancel_reason, COALESCE((SELECT name FROM users WHERE id=s.cancelled_by),''),"
        " s.credit_used, s.customer_id, s.transfer, s.wallet_used"
        " FROM sales s JOIN users u ON u.id=s.user_id LEFT JOIN customers c ON c.id=s.customer_id {}",
        clauses);
    return db.rows(sql, map_sale_row, parameters);
}

// Empty as well for an unknown ticket, or for one of that kind that has no layaway noted.
Result<std::optional<Id>> find_ticket_layaway(Db& db, Id sale_id)
{
    return db.maybe_value<Id>("SELECT ref_id FROM sales WHERE id=?1 AND kind='apartado' AND ref_id IS NOT NULL",
                              sale_id);
}

std::string_view sale_kind_label(std::string_view kind)
{
    if (kind == SaleKind::cash)
        return "Venta";
    if (kind == SaleKind::credit)
        return "Crédito";
    return kind == SaleKind::layaway ? "Apartado entregado" : "?";
}

} // namespace tendora
