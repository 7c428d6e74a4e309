/*
 * Keeps the price categories: lists and saves them, deletes or deactivates them, sets their
 * letters and moves their stock. A save runs from save_category, which opens the transaction,
 * through write_category, which checks the permission, skips a save that changes nothing and
 * writes the audit row, to store_category, which checks the values and writes the category. Rows
 * with auto=1 are the hidden categories; the list, the searches by name or barcode and the stock
 * moves here leave them out.
 */
#include "db/inventario/inventario.h"

#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/inventario/letras.h"
#include "db/papelera/papelera.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {

namespace {

Result<void> check_category(const Category& category, bool sets_stock)
{
    // Expects trimmed texts, as store_category passes them, so a name of blanks alone is refused
    // too.
    if (category.name.empty())
        return invalid("Escribe el nombre de la categoría.");
    if (category.price < 1 || category.price > highest_amount)
        return invalid("El precio debe ser mayor a $0.");
    // Stock is checked only when it will be written. Sales may have pushed the stored number below
    // 0, and that must not block a change of name or price.
    if (category.min_stock < 0 || (sets_stock && category.stock < 0))
        return invalid("Las existencias no pueden ser negativas.");
    // A sum beyond 64 bits would turn the column into a real, and no list could be read any more.
    if (category.min_stock > highest_stock || (sets_stock && category.stock > highest_stock))
        return invalid("Las existencias no pueden pasar de 999,999,999 piezas.");
    return {};
}

Result<void> check_barcode_is_free(Db& db, const Category& category)
{
    // Many categories have no barcode, and they must not clash with each other.
    if (category.barcode.empty())
        return {};
    // Leaving out its own id lets a category keep its barcode on a later save. A new one has id 0
    // here and is compared with all the others. Deactivated categories still hold theirs.
    const auto holder = TRY(db.maybe_value<std::string>(
        "SELECT name FROM categories WHERE barcode=?1 AND id<>?2 AND auto=0", category.barcode, category.id));
    if (holder)
        return invalid(fmt::format("Ese código de barras ya lo tiene la categoría {}.", *holder));
    return {};
}

Result<Id> insert_category(Db& db, const Category& category)
{
    const Id id = TRY(next_category_id(db));
    // Puts the new category at the end of the list; in an empty table it gets 1.
    const std::int64_t sort = TRY(db.value<std::int64_t>("SELECT COALESCE(MAX(sort),0)+1 FROM categories"));
    TRY(db.run(
        "INSERT INTO categories(id,name,price,stock,min_stock,active,sort,barcode) VALUES(?1,?2,?3,?4,?5,?6,?7,?8)",
        id, category.name, category.price, category.stock, category.min_stock, category.active, sort,
        category.barcode));
    return id;
}

Result<void> change_category(Db& db, const Category& category, bool keep_stock)
{
    // The CASE keeps the stock as it is at this moment, not as the caller last read it. The letter
    // is not written, since only set_category_letters changes it.
    TRY(db.run(
        "UPDATE categories SET name=?2,price=?3,stock=CASE WHEN ?4 THEN stock ELSE ?5 END,min_stock=?6,active=?7,"
        "barcode=?8 WHERE id=?1",
        category.id, category.name, category.price, keep_stock, category.stock, category.min_stock, category.active,
        category.barcode));
    if (db.changes() == 0)
        return not_found("la categoría");
    return {};
}

/// Also by what may come back from the recycle bin.
Result<bool> is_category_in_use(Db& db, Id id)
{
    // Trash entries count until they are restored: a ticket brought back later must still find its
    // category. After that its lines are found in the ordinary tables.
    return db.value<bool>("SELECT EXISTS(SELECT 1 FROM stock_entries WHERE category_id=?1)"
                          " OR EXISTS(SELECT 1 FROM layaway_items WHERE category_id=?1)"
                          " OR EXISTS(SELECT 1 FROM sale_items WHERE category_id=?1)"
                          " OR EXISTS(SELECT 1 FROM trash_rows WHERE col='category_id' AND val=?1"
                          "  AND trash_id IN (SELECT id FROM trash WHERE restored_at IS NULL))",
                          id);
}

Result<void> move_category_to_trash(Db& db, const User& user, Id id)
{
    // The name is needed for the label of the trash entry, and the snapshot needs the row, so the
    // DELETE comes last.
    const auto name = TRY(db.maybe_value<std::string>("SELECT name FROM categories WHERE id=?1", id));
    if (!name)
        return not_found("la categoría");
    const Id trash = TRY(create_trash_entry(db, user, "categoria", "Categoría " + *name));
    TRY(snapshot_rows_to_trash(db, trash, "categories", "id=?1", id));
    return db.run("DELETE FROM categories WHERE id=?1", id);
}

/// Whether it would leave the category as it is.
YesOrNo is_stored(Db& db, Category wanted, bool keep_stock)
{
    const auto stored = TRY(db.maybe_row(
        "SELECT id,name,price,stock,min_stock,active,letter,barcode FROM categories WHERE id=?1 AND auto=0",
        read_category, wanted.id));
    // A new category, with id 0, ends here too and goes on to be written.
    if (!stored)
        return false;
    // Does to the wanted values what a save would do: trims the texts and ignores the letter, and
    // the stock too if it is kept. Otherwise a blank behind the name or an outdated stock would
    // count as a change.
    wanted.name = trim(wanted.name);
    wanted.barcode = trim(wanted.barcode);
    wanted.letter = stored->letter;
    if (keep_stock)
        wanted.stock = stored->stock;
    return wanted == *stored;
}

using Letters = std::vector<std::pair<Id, std::string>>;

Result<Letters> normalize_letters(std::span<const std::pair<Id, std::string>> letters)
{
    Letters normalized;
    for (const auto& [id, typed] : letters) {
        const std::string letter = TRY(normalize_letter(typed));
        // Looks only at the letters before this one, already normalized, so two spellings of one
        // letter clash. An empty letter means none and may repeat.
        if (!letter.empty() && std::ranges::count(normalized, letter, &Letters::value_type::second) > 0)
            return invalid(fmt::format("La letra \"{}\" está repetida.", letter));
        normalized.emplace_back(id, letter);
    }
    return normalized;
}

} // namespace

Category read_category(const Row& row)
{
    // Takes the columns by place: each SELECT that uses this must list them in the same order.
    return {
        .id = row.integer(0),
        .name = row.text(1),
        .price = row.integer(2),
        .stock = row.integer(3),
        .min_stock = row.integer(4),
        .active = row.integer(5) == 1,
        .letter = row.text(6),
        .barcode = row.text(7),
    };
}

Result<std::vector<Category>> list_categories(Db& db, bool include_inactive)
{
    // A true ?1 lifts the condition on `active`.
    return db.rows("SELECT id,name,price,stock,min_stock,active,letter,barcode FROM categories"
                   " WHERE auto=0 AND (active=1 OR ?1) ORDER BY sort, name",
                   read_category, include_inactive);
}

Result<Category> store_category(Db& db, const Category& category, bool keep_stock)
{
    // Remembered from the caller's category, because `saved` receives its id during the insert.
    const bool is_new = category.id == 0;
    Category saved = category;
    saved.name = trim(category.name);
    saved.barcode = trim(category.barcode);
    // A new category has no stored stock to keep, so its stock is written and checked even with
    // `keep_stock`.
    TRY(check_category(saved, is_new || !keep_stock));
    TRY(check_barcode_is_free(db, saved));
    if (is_new)
        saved.id = TRY(insert_category(db, saved));
    else
        TRY(change_category(db, saved, keep_stock));
    // With `keep_stock` the caller's number may be outdated. If an editor opened at 10 and 3
    // pieces were sold since, `saved` still says 10, and this makes it 7 for the audit text.
    saved.stock = TRY(db.value<std::int64_t>("SELECT stock FROM categories WHERE id=?1", saved.id));
    return saved;
}

Result<Id> write_category(Db& db, const User& user, const Category& category, bool keep_stock)
{
    TRY(require_permission(db, user, Permission::Inventory));
    // An unchanged category leaves no audit row.
    if (TRY(is_stored(db, category, keep_stock)))
        return category.id;
    const Category saved = TRY(store_category(db, category, keep_stock));
    TRY(write_audit(db, user.id, "categoria",
                    fmt::format("{} {} · existencia {} · mínimo {}{}", saved.name, format_money(saved.price),
                                saved.stock, saved.min_stock, saved.active ? "" : " · desactivada")));
    return saved.id;
}

Result<Id> save_category(Db& db, const User& user, const Category& category, bool keep_stock)
{
    auto tx = TRY(Transaction::begin(db));
    const Id id = TRY(write_category(db, user, category, keep_stock));
    TRY(tx.commit());
    return id;
}

Result<bool> delete_category(Db& db, const User& user, Id id)
{
    TRY(require_permission(db, user, Permission::Inventory));
    auto tx = TRY(Transaction::begin(db));
    // Asked inside the transaction, so that no sale can come between the answer and the deletion.
    const bool stays = TRY(is_category_in_use(db, id));
    if (stays)
        TRY(db.run("UPDATE categories SET active=0 WHERE id=?1", id));
    else
        TRY(move_category_to_trash(db, user, id));
    TRY(write_audit(db, user.id, "borrar_categoria",
                    fmt::format("Categoría {}{}", id, stays ? " (desactivada)" : "")));
    TRY(tx.commit());
    return !stays;
}

Result<void> set_category_letters(Db& db, const User& user, std::span<const std::pair<Id, std::string>> letters)
{
    TRY(require_permission(db, user, Permission::Inventory));
    // The list is checked as a whole before the first write, so a repeated letter changes nothing.
    const Letters normalized = TRY(normalize_letters(letters));
    auto tx = TRY(Transaction::begin(db));
    bool is_changed = false;
    for (const auto& [id, letter] : normalized) {
        // Rows that already have the letter do not match, so changes() counts real changes only.
        // It speaks of the latest statement and has to be read in each round. An id that is not
        // found is passed over.
        TRY(db.run("UPDATE categories SET letter=?2 WHERE id=?1 AND letter<>?2", id, letter));
        is_changed = is_changed || db.changes() > 0;
    }
    // Nothing was written, so there is nothing to commit and no audit row to add.
    if (!is_changed)
        return {};
    TRY(write_audit(db, user.id, "letras", "Letras del precio libre"));
    return tx.commit();
}

Result<void> adjust_category_stock(Db& db, std::span<const SaleItem> items, std::int64_t sign)
{
    // A line of 3 pieces moves the stock by -3 with sign -1 and by 3 with sign 1. Lines without a
    // category are skipped.
    for (const SaleItem& item : items)
        if (item.category_id)
            TRY(db.run("UPDATE categories SET stock=stock+?2 WHERE id=?1 AND auto=0", *item.category_id,
                       sign * item.qty));
    return {};
}

Result<Id> next_category_id(Db& db)
{
    // "categoria" is also the kind that move_category_to_trash gives its trash entries.
    return next_unused_id(db, "categories", "categoria");
}

Result<std::optional<Id>> find_category_by_name_price(Db& db, std::string_view name, Cents price)
{
    // Several categories may share a name and price; an active one is preferred over a deactivated
    // one.
    return db.maybe_value<Id>("SELECT id FROM categories WHERE price=?2 AND lower(name)=lower(?1) AND auto=0 ORDER "
                              "BY active DESC LIMIT 1",
                              name, price);
}

} // namespace tendora
