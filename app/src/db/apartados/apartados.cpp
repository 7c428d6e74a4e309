/// Reading layaways; `operaciones.cpp` changes them.
#include "db/apartados/apartados.h"

#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/base/ajustes.h"
#include "db/caja/asientos.h"
#include "db/caja/caja.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {
namespace {

// CROSS JOIN keeps the layaways outermost, so that a list is read in its order.
constexpr std::string_view select_layaways = R"(
    SELECT l.id, l.customer_id, c.name, c.phone, u.name, l.created_at, l.due_date, l.total,
        COALESCE((SELECT SUM(amount) FROM movements m WHERE m.kind='apartado' AND m.ref_id=l.id),0) + l.imported_paid,
        l.status, l.imported_paid
    FROM layaways l CROSS JOIN customers c ON c.id=l.customer_id CROSS JOIN users u ON u.id=l.user_id)";

Layaway map_layaway_row(const Row& row)
{
    return {
        .id = row.integer(0),
        .customer_id = row.integer(1),
        .customer_name = row.text(2),
        .customer_phone = row.text(3),
        .user_name = row.text(4),
        .created_at = row.text(5),
        .due_date = row.text(6),
        .total = row.integer(7),
        .paid = row.integer(8),
        .status = row.text(9),
        .imported_paid = row.integer(10),
    };
}

/// ?3 is today.
std::string_view filter_condition(LayawayFilter filter)
{
    switch (filter) {
    case LayawayFilter::Active:
        return "l.status='activo'";
    case LayawayFilter::Overdue:
        return "l.status='activo' AND l.due_date<?3";
    case LayawayFilter::Delivered:
        return "l.status='liquidado'";
    case LayawayFilter::Cancelled:
        return "l.status='cancelado'";
    case LayawayFilter::All:
        break;
    }
    return "TRUE";
}

bool lists_oldest_first(LayawayFilter filter)
{
    return filter == LayawayFilter::Active || filter == LayawayFilter::Overdue;
}

/// ?1 is the pattern, ?2 the number.
constexpr std::string_view is_sought = R"((c.name LIKE ?1 ESCAPE '\' OR digits(c.phone) LIKE ?1 ESCAPE '\'
    OR CAST(l.id AS TEXT)=?2))";

std::string_view status_label(std::string_view status, bool overdue)
{
    if (status == LayawayStatus::active)
        return overdue ? "Vencido" : "Activo";
    if (status == LayawayStatus::delivered)
        return "Entregado";
    return status == LayawayStatus::cancelled ? "Cancelado" : "?";
}

/// "12" of "A-12".
std::string_view layaway_number(std::string_view search)
{
    const std::string_view text = trim(search);
    return text.substr(std::min(text.find_first_not_of("Aa-"), text.size()));
}

/// A layaway's line holds the amount of all its pieces; a ticket's, the price of one.
SaleItem read_as_sale_item(const Row& row)
{
    const std::int64_t qty = std::max<std::int64_t>(row.integer(2), 1);
    const Cents amount = row.integer(3);
    if (amount % qty == 0)
        return {row.maybe_integer(0), row.text(1), qty, amount / qty};
    return {row.maybe_integer(0), fmt::format("{} ({} pzas)", row.text(1), qty), 1, amount};
}

} // namespace

Result<std::optional<Layaway>> get_layaway(Db& db, Id id)
{
    return db.maybe_row(fmt::format("{} WHERE l.id=?1", select_layaways), map_layaway_row, id);
}

Result<Layaway> require_layaway(Db& db, Id id)
{
    auto layaway = TRY(get_layaway(db, id));
    if (!layaway)
        return std::unexpected(make_layaway_not_found_error());
    return std::move(*layaway);
}

AppError make_layaway_not_found_error()
{
    return not_found("el apartado").error();
}

Result<std::vector<Layaway>> list_layaways(Db& db, std::string_view search, LayawayFilter filter,
                                           std::optional<Id> customer_id)
{
    return db.rows(fmt::format("{} WHERE (?4 IS NULL OR l.customer_id=?4) AND {} AND {} ORDER BY l.id {}",
                               select_layaways, filter_condition(filter), is_sought,
                               lists_oldest_first(filter) ? "ASC" : "DESC"),
                   map_layaway_row, like_pattern(search), layaway_number(search), today_text(), customer_id);
}

Result<std::vector<Layaway>> list_layaways_of_day(Db& db, std::string_view day)
{
    return collect_layaways(db, "WHERE l.created_at>=?1 AND l.created_at<=?2 ORDER BY l.id DESC",
                            {{std::string(day), end_of_day(day)}});
}

Result<std::vector<Layaway>> collect_layaways(Db& db, std::string_view clauses,
                                              std::span<const SqlValue> parameters)
{
    return db.rows(fmt::format("{} {}", select_layaways, clauses), map_layaway_row, parameters);
}

Result<std::vector<LayawayGroup>> group_layaways_by_customer(Db& db, std::string_view search, LayawayFilter filter)
{
    const bool oldest_first = lists_oldest_first(filter);
    const auto read_group = [](const Row& row) {
        return LayawayGroup{
            .customer_id = row.integer(0),
            .customer_name = row.text(1),
            .count = row.integer(2),
            .total = row.integer(3),
            .remaining = row.integer(4),
            .earliest_due = row.text(5),
            .has_overdue = row.integer(6) != 0,
            .first_id = row.integer(7),
            .first_status = row.text(8),
        };
    };
    // What was paid is only summed for the active ones: an old shop has thousands of others.
    return db.rows(fmt::format(R"(
        SELECT g.*, (SELECT status FROM layaways WHERE id=g.first_id) FROM (
            SELECT l.customer_id, c.name, COUNT(*), SUM(l.total),
                SUM(iif(l.status='activo', l.total-l.imported_paid-COALESCE(
                    (SELECT SUM(amount) FROM movements m WHERE m.kind='apartado' AND m.ref_id=l.id),0), 0)),
                MIN(l.due_date), MAX(l.status='activo' AND l.due_date<?3), {}(l.id) AS first_id
            FROM layaways l CROSS JOIN customers c ON c.id=l.customer_id
            WHERE {} AND {} GROUP BY l.customer_id) g
        ORDER BY g.first_id {})",
                               oldest_first ? "MIN" : "MAX", filter_condition(filter), is_sought,
                               oldest_first ? "ASC" : "DESC"),
                   read_group, like_pattern(search), layaway_number(search), today_text());
}

Result<std::vector<Movement>> list_layaway_movements(Db& db, Id id)
{
    auto movements = TRY(list_movements(db, movements_of_layaway, {{id}}));
    std::ranges::reverse(movements);
    return movements;
}

Result<std::vector<SaleItem>> load_layaway_items_as_sale_items(Db& db, Id id)
{
    return db.rows("SELECT category_id,description,qty,price FROM layaway_items WHERE layaway_id=?1 ORDER BY id",
                   read_as_sale_item, id);
}

Result<std::vector<SaleItem>> list_layaway_items_for_restock(Db& db, Id id)
{
    return db.rows(
        "SELECT category_id,description,qty FROM layaway_items WHERE layaway_id=?1 ORDER BY id",
        [](const Row& row) { return SaleItem{row.maybe_integer(0), row.text(1), row.integer(2)}; }, id);
}

Result<std::string> get_layaway_import_ref(Db& db, Id id)
{
    return db.value<std::string>("SELECT import_ref FROM layaways WHERE id=?1", id);
}

Result<std::int64_t> get_layaway_min_pct(Db& db)
{
    return get_setting_within(db, "layaway_min_pct", 0, 100);
}

bool is_layaway_overdue(const Layaway& layaway)
{
    return layaway.is_active() && layaway.due_date < today_text();
}

std::string_view get_layaway_status_label(const Layaway& layaway)
{
    return status_label(layaway.status, is_layaway_overdue(layaway));
}

std::string_view summarize_layaways_status(const LayawayGroup& group)
{
    return group.has_overdue ? "Vencido" : status_label(group.first_status, false);
}

} // namespace tendora
