/*
 * Handles the automatic categories that stand for pieces sold at a free price: lists them, totals
 * their sales, suggests prices that deserve a category and promotes one into the inventory. Totals
 * are made by subtraction: everything sold, less what belongs to sales whose status is not 'ok'.
 * Promotion clears the `auto` flag, after which the other queries here treat the row as a regular
 * category.
 */
#include "comun/fechas.h"
#include "db/base/bitacora.h"
#include "db/inventario/inventario.h"
#include "db/inventario/vendido.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {

namespace {

// A category without lines is missing from the sums and counts as zero pieces and zero money.
Sold find_sold(const SoldByCategory& sums, Id category)
{
    const auto found = sums.find(category);
    return found == sums.end() ? Sold{} : found->second;
}

// Keeps the time of day, so seven days before ten in the morning is ten in the morning. Going
// through day numbers takes care of month and year ends.
std::string timestamp_days_ago(std::int64_t days)
{
    DateTime moment = local_now();
    moment.date = date_from_days(days_from_epoch(moment.date) - days);
    return to_stored_timestamp(moment);
}

} // namespace

Result<std::vector<Category>> list_auto_categories(Db& db)
{
    return db.rows(
        "SELECT id,name,price,stock,min_stock,active,letter,barcode FROM categories WHERE auto=1 ORDER BY id",
        read_category);
}

// No index leads from a category to its lines, nor to the cancelled sales. One pass over all lines, less those of
// the few sales that were cancelled, takes a tenth of the time of looking up every line's sale. CROSS JOIN keeps
// the order in which the tables are written.

Result<std::vector<AutoCategoryStat>> list_auto_categories_sold(Db& db)
{
    const auto categories = TRY(list_auto_categories(db));
    // The bound skips the lines of categories older than the first automatic one. Regular
    // categories with higher ids are summed too, but never looked up. Without automatic categories
    // MIN is NULL and no line matches.
    const auto sold =
        TRY(sum_sold(db, "FROM sale_items i WHERE i.category_id>=(SELECT MIN(id) FROM categories WHERE auto=1)"));
    const auto cancelled =
        TRY(sum_sold(db, "FROM sales s CROSS JOIN sale_items i ON i.sale_id=s.id WHERE s.status<>'ok'"));

    std::vector<AutoCategoryStat> stats;
    for (const Category& category : categories) {
        // For 12 pieces in all, 9 of them cancelled, 3 remain.
        const Sold all = find_sold(sold, category.id);
        const Sold returned = find_sold(cancelled, category.id);
        stats.push_back(
            {category, subtract_money(all.pieces, returned.pieces), subtract_money(all.amount, returned.amount)});
    }
    // Stable, so categories with equal pieces stay in order of id.
    std::ranges::stable_sort(stats, std::greater{}, &AutoCategoryStat::pieces_sold);
    return stats;
}

Result<std::int64_t> count_pieces_sold(Db& db)
{
    // Counts every line, including those without a category.
    const auto all = TRY(db.value<std::int64_t>("SELECT COALESCE(SUM(qty),0) FROM sale_items"));
    const auto cancelled = TRY(db.value<std::int64_t>(
        "SELECT COALESCE(SUM(i.qty),0) FROM sales s CROSS JOIN sale_items i ON i.sale_id=s.id"
        " WHERE s.status<>'ok'"));
    return all - cancelled;
}

Result<std::vector<PriceSuggestion>> suggest_free_prices(Db& db, std::int64_t days, std::int64_t min_pieces,
                                                         std::int64_t limit)
{
    // Groups by the price on the line, not by that of the category. More than `min_pieces` are
    // needed, exactly that many do not suffice, and ties go to the lower price.
    return db.rows(
        "SELECT i.price, SUM(i.qty) FROM sales s CROSS JOIN sale_items i ON i.sale_id=s.id"
        " CROSS JOIN categories c ON c.id=i.category_id"
        " WHERE c.auto=1 AND s.status='ok' AND s.created_at>=?1 AND i.price>0"
        " AND i.price NOT IN (SELECT price FROM categories WHERE auto=0 AND active=1)"
        " GROUP BY i.price HAVING SUM(i.qty)>?2 ORDER BY 2 DESC, 1 LIMIT ?3",
        [](const Row& row) { return PriceSuggestion{row.integer(0), row.integer(1)}; }, timestamp_days_ago(days),
        min_pieces, limit);
}

Result<std::optional<Id>> find_auto_category(Db& db, std::string_view name, Cents price)
{
    return db.maybe_value<Id>("SELECT id FROM categories WHERE auto=1 AND lower(name)=lower(?1) AND price=?2", name,
                              price);
}

Result<void> promote_auto_category(Db& db, const User& user, Id id)
{
    TRY(require_permission(db, user, Permission::Inventory));
    auto tx = TRY(Transaction::begin(db));
    // The new sort number is one above the highest regular one, which puts the category last. A
    // negative stock starts again at 0, a positive one is kept.
    TRY(db.run("UPDATE categories SET auto=0, active=1, stock=MAX(stock,0),"
               " sort=(SELECT COALESCE(MAX(sort),0)+1 FROM categories WHERE auto=0) WHERE id=?1 AND auto=1",
               id));
    TRY(write_audit(db, user.id, "categoria", fmt::format("Categoría {} pasa al inventario", id)));
    return tx.commit();
}

} // namespace tendora
