/*
 * Copies rows into the trash before they are deleted, and lists what is there. An entry is created
 * first; snapshots then store each matching row in `trash_rows`, one record per column, tied
 * together by a row number. A temporary table on the same connection remembers which ids an entry
 * holds, so overlapping snapshots copy a row once. It is set up when the entry is created, which
 * therefore has to come before any snapshot.
 */
#include "db/papelera/papelera.h"

#include "comun/fechas.h"
#include "db/caja/asientos.h"

#include <fmt/format.h>

#include <utility>

namespace tendora {

namespace {

using SavedValues = std::vector<std::pair<std::string, SqlValue>>;

// Names and values are taken from the result itself, so a table's columns need not be known here.
SavedValues read_all_columns(const Row& row)
{
    SavedValues values;
    for (int column = 0; column < row.column_count(); ++column)
        values.emplace_back(row.column_name(column), row.value(column));
    return values;
}

// Empty if there is no `id` column or it holds no integer. Such rows are copied without the check
// for duplicates.
std::optional<Id> find_id(const SavedValues& values)
{
    for (const auto& [column, value] : values)
        if (column == "id")
            return std::holds_alternative<Id>(value) ? std::optional(std::get<Id>(value)) : std::nullopt;
    return std::nullopt;
}

/// `trash_rows` has no index that tells whether an entry holds a row, and to search the entry for every row of a
/// long shift takes seconds. So the connection keeps a list of its own, which is rolled back along with the entry.
Result<void> start_saved_list(Db& db, Id trash_id)
{
    TRY(db.run("CREATE TEMP TABLE IF NOT EXISTS saved_rows(trash_id, tbl, id, PRIMARY KEY(trash_id,tbl,id))"
               " WITHOUT ROWID"));
    return db.run("DELETE FROM temp.saved_rows WHERE trash_id>=?1", trash_id); // from before a restored backup
}

YesOrNo add_to_saved_list(Db& db, Id trash_id, std::string_view table, Id id)
{
    // A key already present is ignored and changes no row, so the count of changes tells a new id
    // from a known one.
    TRY(db.run("INSERT OR IGNORE INTO temp.saved_rows VALUES(?1,?2,?3)", trash_id, table, id));
    return db.changes() > 0;
}

/// The numbers only grow, so the newest row has the highest.
Result<std::int64_t> last_row_number(Db& db, Id trash_id)
{
    // An entry without rows gives 0, so its first row gets number 1.
    const auto number = TRY(db.maybe_value<std::int64_t>(
        "SELECT row_no FROM trash_rows WHERE trash_id=?1 ORDER BY rowid DESC LIMIT 1", trash_id));
    return number.value_or(0);
}

// `condition` is the text after WHERE, with ?1 standing for the key that all the selections of one
// call share.
struct Selection {
    std::string_view table;
    std::string_view condition;
};

// Stops at the first failure; the caller's transaction has to undo what was copied until then.
Result<void> snapshot_all(Db& db, Id trash_id, std::initializer_list<Selection> selections, Id key)
{
    for (const auto& [table, condition] : selections)
        TRY(snapshot_rows_to_trash(db, trash_id, table, condition, key));
    return {};
}

} // namespace

Result<Id> create_trash_entry(Db& db, const User& user, std::string_view kind, std::string_view label)
{
    TRY(db.run("INSERT INTO trash(created_at,user_id,kind,label) VALUES(?1,?2,?3,?4)", now_timestamp(), user.id,
               kind, label));
    const Id id = db.last_insert_id();
    TRY(start_saved_list(db, id));
    return id;
}

Result<void> snapshot_rows_to_trash(Db& db, Id trash_id, std::string_view table, std::string_view condition, Id key)
{
    // Table and condition become part of the statement's text; only the key is bound.
    const auto rows =
        TRY(db.rows(fmt::format("SELECT * FROM {} WHERE {}", table, condition), read_all_columns, key));
    if (rows.empty())
        return {};
    // Numbering goes on across calls and tables: if the entry holds 3 rows, two new ones become 4
    // and 5.
    std::int64_t row_number = TRY(last_row_number(db, trash_id));
    for (const SavedValues& values : rows) {
        // A row already held is passed over before the number goes up, so it leaves no gap.
        if (const auto id = find_id(values); id && !TRY(add_to_saved_list(db, trash_id, table, *id)))
            continue;
        ++row_number;
        // A row of 8 columns becomes 8 records with the same `row_no`.
        for (const auto& [column, value] : values)
            TRY(db.run("INSERT INTO trash_rows(trash_id,tbl,row_no,col,val) VALUES(?1,?2,?3,?4,?5)", trash_id,
                       table, row_number, column, value));
    }
    return {};
}

// Has to run while the sale still exists, since its items, wallet entries and movements are looked
// up in the live tables.
Result<void> snapshot_sale_to_trash(Db& db, Id trash_id, Id sale_id)
{
    return snapshot_all(db, trash_id,
                        {
                            {"sales", "id=?1"},
                            {"sale_items", "sale_id=?1"},
                            {"wallet", "sale_id=?1"},
                            {"movements", movements_of_sale},
                        },
                        sale_id);
}

// Items and wallet entries of the delivery ticket are found through `sales`, so that ticket must
// not be deleted before this has run. A layaway without one simply matches no rows there.
Result<void> snapshot_layaway_to_trash(Db& db, Id trash_id, Id layaway_id)
{
    return snapshot_all(db, trash_id,
                        {
                            {"layaways", "id=?1"},
                            {"layaway_items", "layaway_id=?1"},
                            {"sales", "kind='apartado' AND ref_id=?1"}, // the ticket of its delivery
                            {"sale_items", "sale_id IN (SELECT id FROM sales WHERE kind='apartado' AND ref_id=?1)"},
                            {"wallet", "sale_id IN (SELECT id FROM sales WHERE kind='apartado' AND ref_id=?1)"},
                            {"movements", movements_of_layaway},
                        },
                        layaway_id);
}

// The higher of the two maxima plus one: with 40 as the highest id in the table and 43 in the
// trash, the result is 44; with neither it is 1. Passing over trashed ids leaves them free for a
// row that is put back. Text values in `val` are filtered out, because SQLite ranks text above
// every number and MAX would pick it.
Result<Id> next_unused_id(Db& db, std::string_view table, std::string_view kind)
{
    return db.value<Id>(fmt::format("SELECT 1 + MAX((SELECT COALESCE(MAX(id),0) FROM {}),"
                                    " (SELECT COALESCE(MAX(val),0) FROM trash_rows"
                                    "  WHERE trash_id IN (SELECT id FROM trash WHERE kind=?2)"
                                    "  AND tbl=?1 AND col='id' AND typeof(val)='integer'))",
                                    table),
                        table, kind);
}

Result<std::vector<TrashEntry>> list_trash(Db& db, std::int64_t limit)
{
    // The left joins keep entries whose user is gone or that nobody has restored; their names come
    // back empty.
    return db.rows(
        "SELECT "
        "t.id,t.created_at,COALESCE(u.name,''),t.kind,t.label,t.restored_at,COALESCE(r.name,''),t.restored_note"
        " FROM trash t LEFT JOIN users u ON u.id=t.user_id LEFT JOIN users r ON r.id=t.restored_by"
        " ORDER BY t.id DESC LIMIT ?1",
        [](const Row& row) {
            return TrashEntry{
                .id = row.integer(0),
                .created_at = row.text(1),
                .deleted_by = row.text(2),
                .kind = row.text(3),
                .label = row.text(4),
                .restored_at = row.maybe_text(5),
                .restored_by = row.text(6),
                .restored_note = row.text(7),
            };
        },
        limit);
}

Result<std::int64_t> count_unrestored_trash(Db& db)
{
    return db.value<std::int64_t>("SELECT COUNT(*) FROM trash WHERE restored_at IS NULL");
}

// Codes are compared exactly, and an unknown one still gets a label to show.
std::string_view get_trash_kind_label(std::string_view kind)
{
    constexpr std::pair<std::string_view, std::string_view> labels[] = {
        {"usuario", "Usuario"}, {"categoria", "Categoría"}, {"movimiento", "Movimiento"},
        {"retiro", "Retiro"},   {"corte", "Corte"},         {"ticket", "Ticket"},
        {"cliente", "Cliente"}, {"paca", "Paca"},           {"apartado", "Apartado"},
    };
    for (const auto& [code, label] : labels)
        if (code == kind)
            return label;
    return "Otro";
}

} // namespace tendora
