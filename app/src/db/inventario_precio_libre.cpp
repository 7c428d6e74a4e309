/*
 * Totals the sales of automatic categories, suggests free prices that sell often, and finds or
 * promotes an automatic category. The totals live in a map that first gets a zero entry per
 * automatic category; `add_lines` then goes over the sale lines twice, adding all of them and
 * taking away those of sales that are not 'ok'. The entries made beforehand decide which
 * categories count, so they must exist before the first pass.
 */
#include "comun/fechas.h"
#include "db/bitacora.h"
#include "db/inventario.h"
#include "db/usuarios.h"

#include <fmt/format.h>

#include <algorithm>
#include <unordered_map>

namespace tendora {

namespace {

struct Sold {
    std::int64_t pieces = 0;
    Cents amount = 0;
};

using SoldByCategory = std::unordered_map<Id, Sold>;

/// Of the categories that `sold` has. `lines` selects category, pieces, price and discount.
Result<void> add_lines(Db& db, SoldByCategory& sold, std::string_view lines, int sign)
{
    // Runs for each row and changes `sold` directly; what it returns carries no information.
    const auto add_line = [&](const Row& row) {
        // Lines of regular categories are passed over here, as the map has no entry for them.
        if (const auto found = sold.find(row.integer(0)); found != sold.end()) {
            const std::int64_t pieces = row.integer(1);
            // The discount belongs to the whole line: 3 pieces at 10000 less 500 make 29500.
            const Cents amount = subtract_money(multiply_money(row.integer(2), pieces), row.integer(3));
            // With `sign` at -1 the same line is taken away again: 12 pieces added and 9 cancelled
            // leave 3.
            found->second.pieces = add_money(found->second.pieces, sign * pieces);
            found->second.amount = add_money(found->second.amount, sign * amount);
        }
        return true; // nothing to keep of a line
    };
    TRY(db.rows(lines, add_line));
    return {};
}

std::string timestamp_days_ago(std::int64_t days)
{
    DateTime moment = local_now();
    // Only the date moves; the time of day stays, so the period starts at this same hour. Day
    // numbers make it work across months.
    moment.date = date_from_days(days_from_epoch(moment.date) - days);
    return to_stored_timestamp(moment);
}

} // namespace

// No index leads from a category to its lines, nor to the cancelled sales. One pass over all lines, less those of
// the few sales that were cancelled, takes a tenth of the time of looking up every line's sale. CROSS JOIN keeps
// the order in which the tables are written.

Result<std::vector<AutoCategoryStat>> list_auto_categories_sold(Db& db)
{
    const auto categories = TRY(db.rows(
        "SELECT id,name,price,stock,min_stock,active,letter,barcode FROM categories WHERE auto=1 ORDER BY id",
        read_category));
    SoldByCategory sold;
    // Also makes categories that never sold appear in the result, with zeros.
    for (const Category& category : categories)
        sold.emplace(category.id, Sold{});
    // Only a first sieve, which spares the lines of older categories and those without one; the
    // map does the exact selection. With no automatic category MIN is NULL and nothing is read.
    TRY(add_lines(db, sold,
                  "SELECT category_id,qty,price,discount FROM sale_items"
                  " WHERE category_id>=(SELECT MIN(id) FROM categories WHERE auto=1)",
                  +1));
    // Covers cancelled lines of all categories; the map again drops the ones that were not added.
    TRY(add_lines(
        db, sold,
        "SELECT i.category_id,i.qty,i.price,i.discount FROM sales s CROSS JOIN sale_items i ON i.sale_id=s.id"
        " WHERE s.status<>'ok' AND i.category_id IS NOT NULL",
        -1));

    std::vector<AutoCategoryStat> stats;
    // Each key was put in above, so the brackets find an entry and never create one.
    for (const Category& category : categories)
        stats.push_back({category, sold[category.id].pieces, sold[category.id].amount});
    // Best sellers first; equal counts keep the order of id from the query.
    std::ranges::stable_sort(stats, std::greater{}, &AutoCategoryStat::pieces_sold);
    return stats;
}

Result<std::int64_t> count_pieces_sold(Db& db)
{
    // Both sums are 0 rather than NULL on empty tables, so the subtraction holds from the first
    // day.
    const auto all = TRY(db.value<std::int64_t>("SELECT COALESCE(SUM(qty),0) FROM sale_items"));
    const auto cancelled = TRY(db.value<std::int64_t>(
        "SELECT COALESCE(SUM(i.qty),0) FROM sales s CROSS JOIN sale_items i ON i.sale_id=s.id"
        " WHERE s.status<>'ok'"));
    return all - cancelled;
}

Result<std::vector<PriceSuggestion>> suggest_free_prices(Db& db, std::int64_t days, std::int64_t min_pieces,
                                                         std::int64_t limit)
{
    // Prices that an active regular category already has are not suggested; those of inactive ones
    // may be. With `min_pieces` at 5, a price needs at least 6 pieces.
    return db.rows(
        "SELECT i.price, SUM(i.qty) FROM sales s CROSS JOIN sale_items i ON i.sale_id=s.id"
        " CROSS JOIN categories c ON c.id=i.category_id"
        " WHERE c.auto=1 AND s.status='ok' AND s.created_at>=?1 AND i.price>0"
        " AND i.price NOT IN (SELECT price FROM categories WHERE auto=0 AND active=1)"
        " GROUP BY i.price HAVING SUM(i.qty)>?2 ORDER BY 2 DESC, 1 LIMIT ?3",
        [](const Row& row) { return PriceSuggestion{row.integer(0), row.integer(1)}; }, timestamp_days_ago(days),
        min_pieces, limit);
}

// Empty when no automatic category has both this name, in upper or lower case, and this exact
// price.
Result<std::optional<Id>> find_auto_category(Db& db, std::string_view name, Cents price)
{
    return db.maybe_value<Id>("SELECT id FROM categories WHERE auto=1 AND lower(name)=lower(?1) AND price=?2", name,
                              price);
}

Result<void> promote_auto_category(Db& db, const User& user, Id id)
{
    TRY(require_permission(db, user, Permission::Inventory));
    auto tx = TRY(Transaction::begin(db));
    // Places the category after all regular ones, activates it and lifts a negative stock to 0.
    // The flag, the place and the audit entry are committed together.
    TRY(db.run("UPDATE categories SET auto=0, active=1, stock=MAX(stock,0),"
               " sort=(SELECT COALESCE(MAX(sort),0)+1 FROM categories WHERE auto=0) WHERE id=?1 AND auto=1",
               id));
    TRY(write_audit(db, user.id, "categoria", fmt::format("Categoría {} pasa al inventario", id)));
    return tx.commit();
}

} // namespace tendora
