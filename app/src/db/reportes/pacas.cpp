/*
 * Keeps the bales in the packs table: lists them, adds them up, records a purchase and moves one
 * to the recycle bin. The listings and the deletion share one SELECT and one row reader. Purchases
 * and deletions check the permission before they open a transaction, and commit the change to the
 * table together with its line in the audit, so that neither stands without the other.
 */
#include "db/reportes/pacas.h"

#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/papelera/papelera.h"
#include "db/usuarios/usuarios.h"

#include <fmt/format.h>

namespace tendora {
namespace {

// read_pack takes the columns by position, so a change of order here has to be made there too. The
// LEFT JOIN keeps a bale whose user is no longer found, with a dash for the name. Callers append
// their own WHERE and ORDER BY.
const std::string select_packs =
    "SELECT p.id, p.day, p.amount, p.note, COALESCE(u.name,'—'), p.supplier, p.pieces, p.source, p.owed"
    " FROM packs p LEFT JOIN users u ON u.id=p.user_id";

Pack read_pack(const Row& row)
{
    return {
        .id = row.integer(0),
        .day = row.text(1),
        .amount = row.integer(2),
        .note = row.text(3),
        .user_name = row.text(4),
        .supplier = row.text(5),
        .pieces = row.integer(6),
        .source = row.text(7),
        .owed = row.integer(8),
    };
}

std::string describe_pack(std::string_view day, Cents amount, std::string_view note)
{
    return fmt::format("{} · {} · {}", day_text_to_display(day), format_money(amount), note);
}

} // namespace

Result<std::vector<Pack>> list_packs(Db& db, const User& user, std::string_view from, std::string_view to)
{
    TRY(require_permission(db, user, Permission::Reports));
    // Bales of the same day are ordered by number, the later one first.
    return db.rows(select_packs + " WHERE p.day>=?1 AND p.day<=?2 ORDER BY p.day DESC, p.id DESC", read_pack, from,
                   to);
}

Result<std::vector<Pack>> list_owed_packs(Db& db)
{
    return db.rows(select_packs + " WHERE p.owed>0 ORDER BY p.day, p.id", read_pack);
}

Result<std::pair<std::int64_t, Cents>> sum_packs(Db& db, std::string_view from, std::string_view to)
{
    // SUM over no rows is NULL, so a period without bales needs the COALESCE to give 0.
    return db.row(
        "SELECT COUNT(*), COALESCE(SUM(amount),0) FROM packs WHERE day>=?1 AND day<=?2",
        [](const Row& row) { return std::pair(row.integer(0), row.integer(1)); }, from, to);
}

Result<Id> next_pack_id(Db& db)
{
    return next_unused_id(db, "packs", "paca");
}

Result<Id> record_pack_purchase(Db& db, const User& user, std::string_view day, Cents amount, std::string_view note)
{
    TRY(require_permission(db, user, Permission::Inventory));
    const std::string bought = to_stored_day(TRY(require_stored_day(day)));
    // Zero is refused as well: a purchase costs at least one cent.
    if (amount < 1 || amount > highest_amount)
        return invalid("Escribe cuánto pagaste por la paca.");
    auto tx = TRY(Transaction::begin(db));
    // Asked for inside the transaction that inserts the row, since the number is only free until
    // somebody uses it.
    const Id id = TRY(next_pack_id(db));
    // Supplier, pieces, source and owed are not named here, so they take the defaults of the
    // table.
    TRY(db.run("INSERT INTO packs(id,day,created_at,user_id,amount,note) VALUES(?1,?2,?3,?4,?5,?6)", id, bought,
               now_timestamp(), user.id, amount, trim(note)));
    TRY(write_audit(db, user.id, "paca_comprada", describe_pack(bought, amount, trim(note))));
    TRY(tx.commit());
    return id;
}

Result<void> delete_pack(Db& db, const User& user, Id id)
{
    TRY(require_permission(db, user, Permission::Inventory));
    auto tx = TRY(Transaction::begin(db));
    // Read before anything changes: both the label in the bin and the audit line are made from
    // this row.
    const auto pack = TRY(db.maybe_row(select_packs + " WHERE p.id=?1", read_pack, id));
    if (!pack)
        return not_found("la paca");
    const std::string description = describe_pack(pack->day, pack->amount, pack->note);
    const Id entry = TRY(create_trash_entry(db, user, "paca", "Paca del " + description));
    // Has to come before the DELETE, as it copies the rows that are still in the table.
    TRY(snapshot_rows_to_trash(db, entry, "packs", "id=?1", id));
    TRY(db.run("DELETE FROM packs WHERE id=?1", id));
    TRY(write_audit(db, user.id, "paca_borrada", description));
    return tx.commit();
}

} // namespace tendora
