#include "db/cambios/aplicar.h"

#include "comun/codigos.h"
#include "comun/copia.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/base/tablas.h"
#include "db/caja/asientos.h"
#include "db/caja/caja.h"
#include "db/cambios/lista.h"
#include "db/inventario/inventario.h"
#include "db/reportes/pacas.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

namespace tendora {
namespace {

std::unexpected<AppError> damaged()
{
    return invalid("Los cambios llegaron dañados. Intenta otra vez.");
}

std::unexpected<AppError> not_from_there()
{
    return invalid(std::string(only_at_the_till));
}

std::unexpected<AppError> conflict()
{
    return invalid("Mientras tanto, esto cambió en la caja del negocio. Los datos ya se actualizaron: revísalos y "
                   "vuelve a hacerlo.");
}

/// Read from the till's own schema. These are the only names that reach a statement.
struct Table {
    std::string name;
    std::string key;
    std::vector<std::string> others; ///< the columns besides the key
};

Result<Table> describe_table(Db& db, const std::string& name, std::span<const std::string> stored_names)
{
    if (!is_plain_sql_name(name))
        return damaged();
    const auto columns = TRY(list_table_columns(db, name));
    const auto key = std::ranges::find_if(columns, &StoredColumn::is_key);
    // Byte for byte: SQLite would take "Users" for the protected "users".
    if (std::ranges::find(stored_names, name) == stored_names.end() || key == columns.end())
        return invalid(
            "Los datos de esta computadora no coinciden con la caja. Actualicen las dos al mismo ejecutable.");
    Table table{name, key->name, {}};
    for (const StoredColumn& column : columns)
        if (column.name != table.key)
            table.others.push_back(column.name);
    return table;
}

SqlValue value_of(const RowValues& row, std::string_view column)
{
    const auto found = row.find(column);
    return found == row.end() ? SqlValue() : found->second;
}

/// The second computer's change of a count, on top of what the till has counted meanwhile.
std::optional<SqlValue> merge_stock(const SqlValue& current, const SqlValue& before, const SqlValue& after)
{
    const auto* now = std::get_if<std::int64_t>(&current);
    const auto* from = std::get_if<std::int64_t>(&before);
    const auto* to = std::get_if<std::int64_t>(&after);
    std::int64_t merged = 0;
    if (!now || !from || !to || __builtin_add_overflow(*now, static_cast<__int128_t>(*to) - *from, &merged))
        return std::nullopt;
    return merged;
}

/// Categories and bales never take the id of one that lies in the recycle bin. For NULL, the database chooses.
Result<SqlValue> choose_id(Db& db, std::string_view table)
{
    if (table == "categories")
        return next_category_id(db);
    if (table == "packs")
        return next_pack_id(db);
    return SqlValue();
}

/// The ops of one list, in the caller's transaction.
class Replay {
public:
    Replay(Db& db, std::span<const Op> ops) : m_db(db)
    {
        for (const Op& op : ops)
            if (op.table == "stock_entries" && op.action == "I" && op.after)
                m_received.push_back({value_of(*op.after, "category_id"), value_of(*op.after, "pieces")});
    }

    Result<void> apply(const Table& table, const Op& op)
    {
        if (op.action != "I" && op.action != "U" && op.action != "D")
            return damaged();
        if (table.name == "audit" && op.action != "I")
            return not_from_there();
        if ((op.action != "I" && !op.before) || (op.action != "D" && !op.after))
            return conflict();
        if (op.action != "I")
            TRY(check_same_row(table, *op.before));
        if (op.action == "D")
            return m_db.run(fmt::format("DELETE FROM {} WHERE {}=?1", table.name, quote_name(table.key)),
                            row_key_value(table, *op.before));
        if (op.action == "U")
            return update(table, *op.before, *op.after);
        if (table.key == "id")
            return insert_with_new_id(table, *op.after);
        return insert(table.name == "settings" ? "INSERT OR IGNORE" : "INSERT OR REPLACE", table,
                      remap_foreign_key(table.key, value_of(*op.after, table.key)), *op.after);
    }

    /// After the whole list: two categories may have exchanged theirs. A scan would ring up either of the two.
    Result<void> check_codes_are_free()
    {
        constexpr std::string_view is_taken =
            "SELECT EXISTS(SELECT 1 FROM categories a JOIN categories b ON b.{0}=a.{0} AND b.id<>a.id AND b.auto=0"
            " WHERE a.{0}<>'' AND a.auto=0 AND a.id IN (SELECT value FROM json_each(?1)))";
        for (const auto& [column, categories] : m_coded)
            if (TRY(m_db.value<bool>(fmt::format(fmt::runtime(is_taken), column),
                                     fmt::format("[{}]", fmt::join(categories, ",")))))
                return conflict();
        return {};
    }

private:
    using TableRow = std::pair<std::string_view, Id>;

    SqlValue remap(std::string_view table, const SqlValue& value) const
    {
        const Id* id = std::get_if<Id>(&value);
        const auto found = id ? m_till_ids.find({table, *id}) : m_till_ids.end();
        return found == m_till_ids.end() ? value : SqlValue(found->second);
    }

    SqlValue row_key_value(const Table& table, const RowValues& row) const
    {
        return remap(table.name, value_of(row, table.key));
    }

    SqlValue remap_foreign_key(std::string_view column, const SqlValue& value) const
    {
        constexpr std::pair<std::string_view, std::string_view> references[] = {
            {"pack_id", "packs"},         {"product_id", "products"},   {"payroll_id", "payroll"},
            {"movement_id", "movements"}, {"customer_id", "customers"}, {"category_id", "categories"},
        };
        for (const auto& [name, table] : references)
            if (name == column)
                return remap(table, value);
        return value;
    }

    /// Until its fresh copy has come, the second computer knows a row that it has just sent by an id that may be
    /// somebody else's here.
    Result<void> check_same_row(const Table& table, const RowValues& before)
    {
        if (table.name == "categories")
            return check_same_category(row_key_value(table, before), value_of(before, "name"));
        if (!before.contains("created_at") || std::ranges::count(table.others, "created_at") == 0)
            return {};
        const auto made = TRY(m_db.maybe_value<SqlValue>(
            fmt::format("SELECT created_at FROM {} WHERE {}=?1", table.name, quote_name(table.key)),
            row_key_value(table, before)));
        if (made && *made != value_of(before, "created_at"))
            return conflict();
        return {};
    }

    /// They carry no date. Another name alone may be a renaming; not if the name that was sent has a later id.
    Result<void> check_same_category(const SqlValue& id, const SqlValue& name)
    {
        if (TRY(m_db.value<bool>("SELECT IFNULL(MIN(id),0)>?1 FROM categories WHERE id>=?1 AND name=?2", id, name)))
            return conflict();
        return {};
    }

    void note_codes(const Table& table, const SqlValue& key, std::string_view column, const SqlValue& value)
    {
        const Id* id = std::get_if<Id>(&key);
        if (id && table.name == "categories" && (column == "barcode" || column == "letter") &&
            value != SqlValue(std::string()))
            m_coded[std::string(column)].insert(*id);
    }

    Result<void> insert(std::string_view verb, const Table& table, const SqlValue& key, const RowValues& row)
    {
        std::string columns = quote_name(table.key);
        std::string parameters = "?1";
        std::vector<SqlValue> values{key};
        for (const std::string& column : table.others) {
            values.push_back(remap_foreign_key(column, value_of(row, column)));
            columns += "," + quote_name(column);
            parameters += fmt::format(",?{}", values.size());
        }
        return m_db.run(fmt::format("{} INTO {}({}) VALUES({})", verb, table.name, columns, parameters), values);
    }

    Result<void> insert_with_new_id(const Table& table, const RowValues& row)
    {
        const SqlValue sent_id = value_of(row, "id");
        if (!std::holds_alternative<Id>(sent_id))
            return conflict();
        if (table.name == "movements" && value_of(row, "kind") != SqlValue(MovementKind::withdrawal))
            return not_from_there();

        const SqlValue chosen = TRY(choose_id(m_db, table.name));
        TRY(insert("INSERT", table, chosen, row));
        const Id id = m_db.last_insert_id();
        m_till_ids[{table.name, std::get<Id>(sent_id)}] = id;
        m_inserted.insert({table.name, id});
        for (const std::string& column : table.others)
            note_codes(table, id, column, value_of(row, column));
        if (table.name != "movements")
            return {};
        TRY(check_movement_in_open_shift(id));
        return check_drawer_had_as_much(id);
    }

    Result<void> update(const Table& table, const RowValues& before, const RowValues& after)
    {
        // Else any movement could be added: as a withdrawal first.
        if (table.name == "movements" && value_of(before, "kind") != value_of(after, "kind"))
            return not_from_there();

        const SqlValue key = row_key_value(table, before);
        bool written = false;
        for (const std::string& column : table.others) {
            const SqlValue from = value_of(before, column);
            const SqlValue to = value_of(after, column);
            if (from == to)
                continue;
            const auto value =
                TRY(settle(table, key, column, remap_foreign_key(column, from), remap_foreign_key(column, to)));
            if (!value)
                continue;
            TRY(m_db.run(fmt::format("UPDATE {} SET {}=?1 WHERE {}=?2", table.name, quote_name(column),
                                     quote_name(table.key)),
                         *value, key));
            note_codes(table, key, column, *value);
            written = true;
        }
        return written && table.name == "movements" ? settle_movement(key) : Result<void>();
    }

    /// What to write into a column that the second computer changed; none leaves it alone.
    Result<std::optional<SqlValue>> settle(const Table& table, const SqlValue& key, std::string_view column,
                                           const SqlValue& from, const SqlValue& to)
    {
        if (const Id* id = std::get_if<Id>(&key); id && m_inserted.contains({table.name, *id}))
            return to;
        const auto current = TRY(m_db.maybe_value<SqlValue>(
            fmt::format("SELECT {} FROM {} WHERE {}=?1", quote_name(column), table.name, quote_name(table.key)),
            key));
        // Two instalments of one amount leave the same debt on both sides, and are two payments all the same. So
        // are two bales of as many pieces; a count that both have made is one.
        if (current && *current == to && column != "owed" && !(column == "stock" && is_arrival(key, from, to)))
            return std::nullopt;
        if (current && *current == from)
            return to;
        if (current && column == "stock")
            if (auto merged = merge_stock(*current, from, to))
                return merged;
        if (table.name == "settings")
            return std::nullopt;
        return conflict();
    }

    bool is_arrival(const SqlValue& category, const SqlValue& from, const SqlValue& to) const
    {
        const std::optional<SqlValue> pieces = merge_stock(Id{0}, from, to);
        return pieces && std::ranges::count(m_received, std::pair(category, *pieces)) > 0;
    }

    /// What hangs on a corrected movement.
    Result<void> settle_movement(const SqlValue& key)
    {
        // A cut that was made meanwhile would no longer agree with its movements.
        TRY(check_movement_in_open_shift(key));
        const Id movement = TRY(m_db.value<Id>("SELECT id FROM movements WHERE id=?1", key));
        const std::optional<Id> ticket = TRY(find_paid_ticket(m_db, movement));
        return ticket ? recompute_ticket_payments(m_db, *ticket) : Result<void>();
    }

    Result<void> check_movement_in_open_shift(const SqlValue& movement)
    {
        if (TRY(m_db.value<bool>("SELECT EXISTS(SELECT 1 FROM shifts s JOIN movements m ON m.shift_id=s.id"
                                 " WHERE m.id=?1 AND s.closed_at IS NULL)",
                                 movement)))
            return {};
        return invalid("El turno de la caja ya se cerró o cambió. Los datos ya se actualizaron: vuelve a hacerlo.");
    }

    /// The copy may have shown money that has left the drawer since.
    Result<void> check_drawer_had_as_much(Id withdrawal)
    {
        const Id shift = TRY(m_db.value<Id>("SELECT shift_id FROM movements WHERE id=?1", withdrawal));
        if (expected_cash(TRY(get_shift_summary(m_db, shift))) < 0)
            return conflict();
        return {};
    }

    Db& m_db;
    std::map<TableRow, Id> m_till_ids; ///< of the new rows, by the ids that they had on the copy
    std::set<TableRow> m_inserted;     ///< the same rows, by the till's ids
    std::vector<std::pair<SqlValue, SqlValue>> m_received;    ///< goods: the category and the pieces
    std::map<std::string, std::set<Id>, std::less<>> m_coded; ///< what was given a barcode, or a letter
};

std::vector<std::string> list_touched_tables(std::span<const Op> ops)
{
    std::set<std::string> names;
    for (const Op& op : ops)
        names.insert(op.table);
    return {names.begin(), names.end()};
}

} // namespace

Result<std::vector<std::string>> apply_change_set(Db& db, const User& user, std::string_view changes)
{
    if (!user.is_admin() || !user.active)
        return invalid("Solo administración puede hacer cambios desde otra computadora.");
    const auto ops = read_change_list(changes);
    if (!ops)
        return damaged();
    const std::vector<std::string> names = list_touched_tables(*ops);
    if (names.empty())
        return names;

    const auto stored_names = TRY(list_main_tables(db));
    const auto is_the_tills_alone = [&](const std::string& name) {
        return !is_shared_table(name) && std::ranges::count(stored_names, name) > 0;
    };
    if (std::ranges::any_of(names, is_the_tills_alone))
        return not_from_there();
    std::map<std::string_view, Table> tables;
    for (const std::string& name : names)
        tables[name] = TRY(describe_table(db, name, stored_names));

    auto tx = TRY(Transaction::begin(db));
    Replay replay(db, *ops);
    for (const Op& op : *ops)
        TRY(replay.apply(tables.at(op.table), op));
    TRY(replay.check_codes_are_free());
    TRY(write_audit(db, user.id, "Cambios desde otra computadora", join(names, ", ")));
    TRY(tx.commit());
    return names;
}

} // namespace tendora
