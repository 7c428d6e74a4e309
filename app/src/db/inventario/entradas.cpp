/*
 * Records goods received and lists them. register_stock_entry raises the category's stock and
 * writes the entry and an audit row in one transaction, so that stock and history agree. Both
 * lists build on one SELECT and one row reader.
 */
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/inventario/inventario.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// read_entry takes the columns by place, so both must change together. The text ends before any
// WHERE, which lets each list add its own.
constexpr std::string_view select_entries =
    "SELECT e.created_at,u.name,c.name,e.pieces,e.unit_cost,e.lot,e.note FROM stock_entries e"
    " JOIN users u ON u.id=e.user_id JOIN categories c ON c.id=e.category_id";

StockEntry read_entry(const Row& row)
{
    return {
        .created_at = row.text(0),
        .user_name = row.text(1),
        .category_name = row.text(2),
        .pieces = row.integer(3),
        .unit_cost = row.integer(4),
        .lot = row.text(5),
        .note = row.text(6),
    };
}

} // namespace

Result<Id> register_stock_entry(Db& db, const User& user, Id category_id, std::int64_t pieces, Cents unit_cost,
                                std::string_view lot, std::string_view note)
{
    TRY(require_permission(db, user, Permission::Inventory));
    // From 1 to 100,000 pieces in one entry; a unit cost of 0 is allowed.
    if (pieces < 1 || pieces > 100'000)
        return invalid("Las piezas deben ser un número entero mayor a 0.");
    if (unit_cost < 0 || unit_cost > highest_amount)
        return invalid("El costo no es válido.");

    auto tx = TRY(Transaction::begin(db));
    // Adding inside the statement needs no earlier read of the stock. It also tests the id: no row
    // changed means no such category, and the function returns before an entry is written.
    TRY(db.run("UPDATE categories SET stock=stock+?2 WHERE id=?1", category_id, pieces));
    if (db.changes() == 0)
        return not_found("la categoría");
    TRY(db.run("INSERT INTO stock_entries(created_at,user_id,category_id,pieces,unit_cost,lot,note)"
               " VALUES(?1,?2,?3,?4,?5,?6,?7)",
               now_timestamp(), user.id, category_id, pieces, unit_cost, trim(lot), trim(note)));
    // Read before write_audit, whose own new row would replace the last id.
    const Id id = db.last_insert_id();
    TRY(write_audit(db, user.id, "entrada",
                    fmt::format("Categoría {}: {} piezas a {}", category_id, pieces, format_money(unit_cost))));
    TRY(tx.commit());
    return id;
}

Result<std::vector<StockEntry>> list_stock_entries(Db& db, std::int64_t limit)
{
    // Ids order the entries even when several share the same timestamp.
    return db.rows(fmt::format("{} ORDER BY e.id DESC LIMIT ?1", select_entries), read_entry, limit);
}

Result<std::vector<StockEntry>> list_category_entries(Db& db, Id category_id, std::int64_t limit)
{
    return db.rows(fmt::format("{} WHERE e.category_id=?1 ORDER BY e.id DESC LIMIT ?2", select_entries), read_entry,
                   category_id, limit);
}

} // namespace tendora
