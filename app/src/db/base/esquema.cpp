/// A second computer works on a copy of this store. It may change a new table only if db/cambios/lista names it,
/// and it receives every new column: what only the till may know, web/datos/espejo has to leave out.
#include "db/base/esquema.h"

#include "comun/dinero.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

namespace tendora {
namespace {

/// Batch n leads from version n - 1 to version n. Files of every version are out there, so no batch ever changes.
constexpr std::array<const char*, schema_version> batches = {
    R"(
CREATE TABLE IF NOT EXISTS users(id INTEGER PRIMARY KEY, name TEXT NOT NULL, pin_hash TEXT NOT NULL,
    role TEXT NOT NULL, active INTEGER NOT NULL DEFAULT 1);
CREATE TABLE IF NOT EXISTS settings(key TEXT PRIMARY KEY, value TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS products(id INTEGER PRIMARY KEY, code TEXT NOT NULL UNIQUE,
    description TEXT NOT NULL, category TEXT NOT NULL DEFAULT '', size TEXT NOT NULL DEFAULT '',
    color TEXT NOT NULL DEFAULT '', price INTEGER NOT NULL, stock INTEGER NOT NULL DEFAULT 0,
    active INTEGER NOT NULL DEFAULT 1);
CREATE TABLE IF NOT EXISTS customers(id INTEGER PRIMARY KEY, name TEXT NOT NULL, phone TEXT NOT NULL DEFAULT '',
    address TEXT NOT NULL DEFAULT '', notes TEXT NOT NULL DEFAULT '', credit_limit INTEGER NOT NULL DEFAULT 0,
    created_at TEXT NOT NULL, active INTEGER NOT NULL DEFAULT 1);
CREATE TABLE IF NOT EXISTS shifts(id INTEGER PRIMARY KEY, user_id INTEGER NOT NULL, opened_at TEXT NOT NULL,
    opening_cash INTEGER NOT NULL, closed_at TEXT, closed_by INTEGER, counted_cash INTEGER,
    expected_cash INTEGER, card_total INTEGER, notes TEXT NOT NULL DEFAULT '');
CREATE TABLE IF NOT EXISTS sales(id INTEGER PRIMARY KEY, shift_id INTEGER NOT NULL, user_id INTEGER NOT NULL,
    customer_id INTEGER, created_at TEXT NOT NULL, kind TEXT NOT NULL, total INTEGER NOT NULL,
    cash INTEGER NOT NULL DEFAULT 0, card INTEGER NOT NULL DEFAULT 0, change_given INTEGER NOT NULL DEFAULT 0,
    ref_id INTEGER);
CREATE TABLE IF NOT EXISTS sale_items(id INTEGER PRIMARY KEY, sale_id INTEGER NOT NULL, product_id INTEGER,
    description TEXT NOT NULL, qty INTEGER NOT NULL, price INTEGER NOT NULL);
CREATE TABLE IF NOT EXISTS layaways(id INTEGER PRIMARY KEY, customer_id INTEGER NOT NULL,
    user_id INTEGER NOT NULL, created_at TEXT NOT NULL, due_date TEXT NOT NULL, total INTEGER NOT NULL,
    status TEXT NOT NULL DEFAULT 'activo', closed_at TEXT);
CREATE TABLE IF NOT EXISTS layaway_items(id INTEGER PRIMARY KEY, layaway_id INTEGER NOT NULL,
    product_id INTEGER, description TEXT NOT NULL, qty INTEGER NOT NULL, price INTEGER NOT NULL);
CREATE TABLE IF NOT EXISTS movements(id INTEGER PRIMARY KEY, shift_id INTEGER NOT NULL,
    user_id INTEGER NOT NULL, created_at TEXT NOT NULL, kind TEXT NOT NULL, method TEXT NOT NULL,
    amount INTEGER NOT NULL, customer_id INTEGER, ref_id INTEGER, note TEXT NOT NULL DEFAULT '');
CREATE INDEX IF NOT EXISTS ix_mov_shift ON movements(shift_id);
CREATE INDEX IF NOT EXISTS ix_mov_customer ON movements(customer_id);
CREATE INDEX IF NOT EXISTS ix_sales_date ON sales(created_at);
CREATE INDEX IF NOT EXISTS ix_sales_customer ON sales(customer_id);
)",

    R"(
CREATE TABLE IF NOT EXISTS audit(id INTEGER PRIMARY KEY, at TEXT NOT NULL, user_id INTEGER,
    action TEXT NOT NULL, detail TEXT NOT NULL DEFAULT '');
CREATE TABLE IF NOT EXISTS categories(id INTEGER PRIMARY KEY, name TEXT NOT NULL, price INTEGER NOT NULL,
    stock INTEGER NOT NULL DEFAULT 0, min_stock INTEGER NOT NULL DEFAULT 0, active INTEGER NOT NULL DEFAULT 1,
    sort INTEGER NOT NULL DEFAULT 0);
CREATE TABLE IF NOT EXISTS stock_entries(id INTEGER PRIMARY KEY, created_at TEXT NOT NULL,
    user_id INTEGER NOT NULL, category_id INTEGER NOT NULL, pieces INTEGER NOT NULL, unit_cost INTEGER NOT NULL,
    lot TEXT NOT NULL DEFAULT '', note TEXT NOT NULL DEFAULT '');
CREATE TABLE IF NOT EXISTS draft(id INTEGER PRIMARY KEY CHECK(id=1), data TEXT NOT NULL);
ALTER TABLE sale_items ADD COLUMN category_id INTEGER;
ALTER TABLE sale_items ADD COLUMN discount INTEGER NOT NULL DEFAULT 0;
ALTER TABLE layaway_items ADD COLUMN category_id INTEGER;
ALTER TABLE sales ADD COLUMN discount INTEGER NOT NULL DEFAULT 0;
ALTER TABLE sales ADD COLUMN status TEXT NOT NULL DEFAULT 'ok';
ALTER TABLE sales ADD COLUMN cancelled_at TEXT;
ALTER TABLE sales ADD COLUMN cancelled_by INTEGER;
ALTER TABLE sales ADD COLUMN cancel_reason TEXT NOT NULL DEFAULT '';
ALTER TABLE movements ADD COLUMN authorized_by INTEGER;
CREATE INDEX IF NOT EXISTS ix_items_sale ON sale_items(sale_id);
CREATE INDEX IF NOT EXISTS ix_mov_date ON movements(created_at);
CREATE INDEX IF NOT EXISTS ix_mov_ref ON movements(ref_id);
CREATE INDEX IF NOT EXISTS ix_entries_cat ON stock_entries(category_id);
)",

    R"(
ALTER TABLE categories ADD COLUMN letter TEXT NOT NULL DEFAULT '';
ALTER TABLE categories ADD COLUMN auto INTEGER NOT NULL DEFAULT 0;
)",

    R"(
ALTER TABLE users ADD COLUMN male INTEGER NOT NULL DEFAULT 0;
)",

    R"(
ALTER TABLE layaways ADD COLUMN imported_paid INTEGER NOT NULL DEFAULT 0;
ALTER TABLE layaways ADD COLUMN import_ref TEXT NOT NULL DEFAULT '';
ALTER TABLE customers ADD COLUMN imported_balance INTEGER NOT NULL DEFAULT 0;
ALTER TABLE customers ADD COLUMN imported_since TEXT;
)",

    R"(
ALTER TABLE categories ADD COLUMN barcode TEXT NOT NULL DEFAULT '';
)",

    R"(
ALTER TABLE sales ADD COLUMN credit_used INTEGER NOT NULL DEFAULT 0;
)",

    R"(
CREATE TABLE IF NOT EXISTS packs(id INTEGER PRIMARY KEY, day TEXT NOT NULL, created_at TEXT NOT NULL,
    user_id INTEGER NOT NULL, amount INTEGER NOT NULL, note TEXT NOT NULL DEFAULT '');
CREATE INDEX IF NOT EXISTS ix_packs_day ON packs(day);
)",

    R"(
ALTER TABLE sales ADD COLUMN transfer INTEGER NOT NULL DEFAULT 0;
ALTER TABLE shifts ADD COLUMN transfer_total INTEGER;
UPDATE settings SET value='45' WHERE key='lock_minutes' AND value='5';
)",

    R"(
CREATE TABLE IF NOT EXISTS trash(id INTEGER PRIMARY KEY, created_at TEXT NOT NULL, user_id INTEGER,
    kind TEXT NOT NULL, label TEXT NOT NULL, restored_at TEXT, restored_by INTEGER,
    restored_note TEXT NOT NULL DEFAULT '');
CREATE TABLE IF NOT EXISTS trash_rows(trash_id INTEGER NOT NULL, tbl TEXT NOT NULL, row_no INTEGER NOT NULL,
    col TEXT NOT NULL, val);
CREATE INDEX IF NOT EXISTS ix_trash_rows ON trash_rows(trash_id);
)",

    R"(
ALTER TABLE sales ADD COLUMN wallet_used INTEGER NOT NULL DEFAULT 0;
ALTER TABLE customers ADD COLUMN wallet_notified INTEGER NOT NULL DEFAULT 0;
CREATE TABLE IF NOT EXISTS wallet(id INTEGER PRIMARY KEY, customer_id INTEGER NOT NULL,
    created_at TEXT NOT NULL, user_id INTEGER, kind TEXT NOT NULL, amount INTEGER NOT NULL,
    base INTEGER NOT NULL DEFAULT 0, sale_id INTEGER, note TEXT NOT NULL DEFAULT '');
CREATE INDEX IF NOT EXISTS ix_wallet_customer ON wallet(customer_id);
CREATE INDEX IF NOT EXISTS ix_wallet_sale ON wallet(sale_id);
)",

    R"(
ALTER TABLE shifts ADD COLUMN fondo_left INTEGER NOT NULL DEFAULT 0;
ALTER TABLE shifts ADD COLUMN recounts TEXT NOT NULL DEFAULT '';
)",

    R"(
ALTER TABLE packs ADD COLUMN supplier TEXT NOT NULL DEFAULT '';
ALTER TABLE packs ADD COLUMN pieces INTEGER NOT NULL DEFAULT 0;
ALTER TABLE packs ADD COLUMN source TEXT NOT NULL DEFAULT 'bolsa';
ALTER TABLE packs ADD COLUMN movement_id INTEGER;
CREATE TABLE IF NOT EXISTS pay_profiles(user_id INTEGER PRIMARY KEY, weekly INTEGER NOT NULL DEFAULT 0,
    hours INTEGER NOT NULL DEFAULT 46, frequency TEXT NOT NULL DEFAULT 'semanal',
    pay_weekday INTEGER NOT NULL DEFAULT 4, imss INTEGER NOT NULL DEFAULT 0,
    start_day TEXT NOT NULL DEFAULT '');
CREATE TABLE IF NOT EXISTS overtime(id INTEGER PRIMARY KEY, user_id INTEGER NOT NULL, day TEXT NOT NULL,
    minutes INTEGER NOT NULL, note TEXT NOT NULL DEFAULT '', created_at TEXT NOT NULL,
    created_by INTEGER NOT NULL);
CREATE INDEX IF NOT EXISTS ix_overtime ON overtime(user_id, day);
CREATE TABLE IF NOT EXISTS payroll(id INTEGER PRIMARY KEY, user_id INTEGER NOT NULL, kind TEXT NOT NULL,
    period_from TEXT NOT NULL, period_to TEXT NOT NULL, base INTEGER NOT NULL DEFAULT 0,
    extra_minutes INTEGER NOT NULL DEFAULT 0, extra_pay INTEGER NOT NULL DEFAULT 0,
    other INTEGER NOT NULL DEFAULT 0, deductions INTEGER NOT NULL DEFAULT 0, total INTEGER NOT NULL,
    source TEXT NOT NULL, movement_id INTEGER, note TEXT NOT NULL DEFAULT '', paid_at TEXT NOT NULL,
    paid_by INTEGER NOT NULL);
CREATE INDEX IF NOT EXISTS ix_payroll ON payroll(user_id, period_to);
)",

    R"(
ALTER TABLE packs ADD COLUMN owed INTEGER NOT NULL DEFAULT 0;
CREATE TABLE IF NOT EXISTS pack_payments(id INTEGER PRIMARY KEY, pack_id INTEGER NOT NULL, day TEXT NOT NULL,
    amount INTEGER NOT NULL, source TEXT NOT NULL, movement_id INTEGER, created_at TEXT NOT NULL,
    user_id INTEGER NOT NULL);
ALTER TABLE overtime ADD COLUMN pay INTEGER NOT NULL DEFAULT 0;
CREATE TABLE IF NOT EXISTS attendance(id INTEGER PRIMARY KEY, day TEXT NOT NULL, user_id INTEGER NOT NULL,
    worked INTEGER NOT NULL DEFAULT 1, payroll_id INTEGER, created_at TEXT NOT NULL,
    created_by INTEGER NOT NULL, UNIQUE(day, user_id));
)",
};

// One future category: the active articles that share a trimmed name and a price. No two groups
// have both in common, which is what lets a repeated name stand for several prices.
struct ArticleGroup {
    // The bare name without a price. It must stay as the query gave it, because the lines of old
    // tickets are matched by it.
    std::string name;
    Cents price;
    // The sum over the group's articles. It can be negative, as an article's own stock can be.
    std::int64_t stock;
};

/// Each name and price under which articles are sold becomes a category, and the lines of old tickets follow it.
Result<void> make_categories_of_articles(Db& db)
{
    // An article goes by its category, or by its description if the category is blank, both
    // trimmed. So an article in " Blusa " and one without a category but described as "Blusa" fall
    // together if their prices agree: stocks of 4 and 3 at 15000 become one group of 7. Inactive
    // articles form no group. The order by name and then price decides the order of the new
    // categories.
    const auto groups =
        TRY(db.rows("SELECT CASE WHEN TRIM(category)<>'' THEN TRIM(category) ELSE TRIM(description) END AS n, "
                    "price, SUM(stock) FROM products WHERE active=1 GROUP BY n, price ORDER BY n, price",
                    [](const Row& row) { return ArticleGroup{row.text(0), row.integer(1), row.integer(2)}; }));
    // Raised before each use, so the first category gets the sort value 1.
    std::int64_t position = 0;
    for (const ArticleGroup& group : groups) {
        // Looks through all groups, not just the neighbours. As name and price together are unique
        // here, a second group of the same name must have another price.
        const bool has_several_prices = std::ranges::count(groups, group.name, &ArticleGroup::name) > 1;
        // The price is added only where the name alone would be ambiguous: Blusa at 15000 and
        // 20000 becomes "Blusa $150" and "Blusa $200", while Falda with a single price stays
        // "Falda".
        const std::string name =
            has_several_prices ? group.name + " " + format_money_short(group.price) : group.name;
        // A category does not start below zero: a group whose stock sums to -5 gets 0. The limit
        // applies to the sum, so within a group an article at -2 still lowers another's 7 to 5.
        TRY(db.run("INSERT INTO categories(name,price,stock,min_stock,active,sort) VALUES(?1,?2,?3,0,1,?4)", name,
                   group.price, std::max<std::int64_t>(group.stock, 0), ++position));
        // Taken right after the insert, before another one could change it. The updates below link
        // the old lines to this id.
        const std::int64_t category = db.last_insert_id();
        // The subquery must build the name with the same CASE as the grouping above, or lines
        // would miss their category. It compares the article's price, not the line's, so a line
        // sold at a different price still follows its article. It does not ask for active
        // articles: a line of a withdrawn one joins the category if an active article has the same
        // name and price. Otherwise, or without a product_id, category_id stays NULL. Table names
        // cannot be bound as parameters, hence the concatenation.
        for (const std::string table : {"sale_items", "layaway_items"})
            TRY(db.run("UPDATE " + table +
                           " SET category_id=?1 WHERE product_id IN (SELECT id FROM products WHERE price=?2 "
                           "AND (CASE WHEN TRIM(category)<>'' THEN TRIM(category) ELSE TRIM(description) END)=?3)",
                       category, group.price, group.name));
    }
    return {};
}

// Brings the store from version - 1 to `version`, or changes nothing. The batch, the conversion of
// old data and the new version number share one transaction, so an early return through TRY leaves
// no partial result behind. The batches must run in order, as later ones alter tables that earlier
// ones create.
Result<void> apply_batch(Db& db, std::int64_t version)
{
    // Must come before the version is read again, so that the check and the changes belong to the
    // same transaction.
    auto tx = TRY(Transaction::begin(db));
    // Another program may have brought the same file up to date while this one waited for its turn.
    if (TRY(read_user_version(db)) >= version)
        return {};
    // Version 1 is at index 0. Most batches hold ALTER TABLE ADD COLUMN, which fails if the column
    // exists, so running one a second time would be an error and not a harmless repeat.
    TRY(db.run_batch(batches[version - 1]));
    // This step needs code because category names depend on formatted prices. It has to follow the
    // batch, which creates `categories` and the category_id columns that it fills. In a new store
    // there are no articles or layaway lines, so it changes nothing.
    if (version == 2) {
        TRY(make_categories_of_articles(db));
        // From here on, a layaway's line holds its total.
        TRY(db.run("UPDATE layaway_items SET price=price*qty"));
    }
    TRY(db.run_batch("PRAGMA user_version=" + std::to_string(version)));
    // Up to here nothing is permanent; a failed commit is returned to the caller like any other
    // error.
    return tx.commit();
}

} // namespace

// A new file has user_version 0 and so passes through each batch from the first, the same way an
// old store does. `target` must not exceed `schema_version`, because it decides which entries of
// `batches` are read.
Result<void> migrate_schema(Db& db, std::int64_t target)
{
    // The version is read once, outside any transaction, so it is only a starting point;
    // `apply_batch` checks again before it writes. If the stored version is already at or above
    // `target`, the loop does not run. The first failure ends it, and the next call resumes after
    // the last committed batch.
    for (std::int64_t version = TRY(read_user_version(db)) + 1; version <= target; ++version)
        TRY(apply_batch(db, version));
    return {};
}

} // namespace tendora
