/*
 * Records row changes through temporary triggers into the temporary table cx_log, then reads that
 * table to export the changes, to say what they touched or to reverse them. install_change_log has
 * to run first on a remote store, as it creates the table the others query. Apart from
 * take_back_logged_changes, those others ask is_remote() first and otherwise answer as for an
 * empty log, without touching cx_log. Undoing replays the log from the newest entry to the oldest.
 */
#include "db/cambios/registro.h"

#include "comun/copia.h"
#include "comun/texto.h"
#include "db/base/tablas.h"
#include "db/cambios/lista.h"

#include <fmt/core.h>

namespace tendora {
namespace {

// Builds SQL text, not JSON: the trigger evaluates the json_object call for its own row. `row` is
// NEW or OLD, and the members are named after the columns, which is how undo finds them again.
std::string row_json_object(std::span<const StoredColumn> columns, std::string_view row)
{
    std::vector<std::string> members;
    for (const StoredColumn& column : columns)
        members.push_back(fmt::format("{},{}.{}", quote_text(column.name), row, quote_name(column.name)));
    return fmt::format("json_object({})", join(members, ","));
}

// BEFORE triggers with RAISE(ABORT), so the statement fails before the row is written. The table
// name goes in unquoted and becomes part of the trigger's name, hence the is_plain_sql_name check
// in the caller.
std::string refusing_triggers(std::string_view table)
{
    std::string script;
    for (const std::string_view event : {"INSERT", "UPDATE", "DELETE"})
        script += fmt::format(
            "CREATE TEMP TRIGGER cx_no_{0}_{1} BEFORE {1} ON main.{0} BEGIN SELECT RAISE(ABORT, {2}); END;\n",
            table, event, quote_text(only_at_the_till));
    return script;
}

// v takes the row before the change and w the row after it. An insert has no v and a delete no w,
// and undo decides by these NULLs alone, not by the letter in a.
std::string logging_triggers(std::string_view table, std::span<const StoredColumn> columns)
{
    return fmt::format("CREATE TEMP TRIGGER cx_i_{0} AFTER INSERT ON main.{0}"
                       " BEGIN INSERT INTO cx_log(t,a,v,w) VALUES('{0}','I',NULL,{2}); END;\n"
                       "CREATE TEMP TRIGGER cx_u_{0} AFTER UPDATE ON main.{0}"
                       " BEGIN INSERT INTO cx_log(t,a,v,w) VALUES('{0}','U',{1},{2}); END;\n"
                       "CREATE TEMP TRIGGER cx_d_{0} AFTER DELETE ON main.{0}"
                       " BEGIN INSERT INTO cx_log(t,a,v,w) VALUES('{0}','D',{1},NULL); END;\n",
                       table, row_json_object(columns, "OLD"), row_json_object(columns, "NEW"));
}

Result<std::vector<LoggedOp>> read_log(Db& db)
{
    return db.rows("SELECT t,a,v,w FROM temp.cx_log ORDER BY n", [](const Row& row) {
        return LoggedOp{row.text(0), row.text(1), row.maybe_text(2), row.maybe_text(3)};
    });
}

// Deletes the row as it became, then inserts it as it was. An update needs both, in this order, or
// the old row would collide with the new one on the same key.
Result<void> undo(Db& db, const LoggedOp& op)
{
    const auto columns = TRY(list_table_columns(db, op.table));
    std::vector<std::string> values;
    std::vector<std::string> same_key;
    for (const StoredColumn& column : columns) {
        values.push_back(fmt::format("json_extract(?1,{})", quote_text("$." + column.name)));
        if (column.is_key)
            same_key.push_back(quote_name(column.name) + "=" + values.back());
    }
    if (op.after)
        TRY(db.run(fmt::format("DELETE FROM {} WHERE {}", op.table, join(same_key, " AND ")), *op.after));
    // No column names are given, so list_table_columns must return the columns in the order of the
    // table.
    if (op.before)
        TRY(db.run(fmt::format("INSERT INTO {} VALUES({})", op.table, join(values, ",")), *op.before));
    return {};
}

} // namespace

Result<void> install_change_log(Db& db)
{
    TRY(db.run(
        "CREATE TEMP TABLE cx_log(n INTEGER PRIMARY KEY, t TEXT NOT NULL, a TEXT NOT NULL, v TEXT, w TEXT)"));
    const auto tables = TRY(list_main_tables(db));
    std::string script;
    for (const std::string& table : tables) {
        if (is_shared_table(table)) {
            const auto columns = TRY(list_table_columns(db, table));
            script += logging_triggers(table, columns);
        } else if (is_plain_sql_name(table)) {
            script += refusing_triggers(table);
        }
    }
    return db.run_batch(script);
}

bool has_pending_changes(Db& db)
{
    return db.is_remote() && db.value<bool>("SELECT EXISTS(SELECT 1 FROM temp.cx_log)").value_or(false);
}

Result<std::string> export_change_log(Db& db)
{
    if (!db.is_remote())
        return write_change_list({});
    const auto log = TRY(read_log(db));
    return write_change_list(log);
}

Result<void> clear_change_log(Db& db)
{
    return db.is_remote() ? db.run("DELETE FROM temp.cx_log") : Result<void>();
}

Result<std::vector<std::string>> list_changed_tables(Db& db)
{
    if (!db.is_remote())
        return std::vector<std::string>();
    return db.values<std::string>("SELECT DISTINCT t FROM temp.cx_log ORDER BY t");
}

Result<SettingPairs> list_changed_settings(Db& db)
{
    if (!db.is_remote())
        return SettingPairs();
    // A deleted setting has no w and is left out. One set to 1 and then to 2 comes twice, in that
    // order.
    return db.rows("SELECT json_extract(w,'$.key'),json_extract(w,'$.value') FROM temp.cx_log"
                   " WHERE t='settings' AND w IS NOT NULL ORDER BY n",
                   [](const Row& row) { return std::pair(row.text(0), row.text(1)); });
}

Result<void> undo_logged_changes(Db& db)
{
    if (!db.is_remote())
        return {};
    auto tx = TRY(Transaction::begin(db));
    TRY(take_back_logged_changes(db));
    return tx.commit();
}

Result<void> take_back_logged_changes(Db& db)
{
    // The log is read whole beforehand, because the undoing statements fire the same triggers and
    // append to cx_log. Clearing it last removes those entries too.
    const auto log = TRY(read_log(db));
    for (auto op = log.rbegin(); op != log.rend(); ++op)
        TRY(undo(db, *op));
    return clear_change_log(db);
}

} // namespace tendora
