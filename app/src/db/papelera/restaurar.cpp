#include "db/papelera/restaurar.h"

#include "comun/codigos.h"
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/apartados/apartados.h"
#include "db/base/bitacora.h"
#include "db/base/tablas.h"
#include "db/caja/asientos.h"
#include "db/caja/caja.h"
#include "db/inventario/inventario.h"
#include "db/ventas/ventas.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <set>

namespace tendora {
namespace {

// -- what the bin holds

struct SavedRow {
    std::string table;
    std::vector<std::string> columns;
    std::vector<SqlValue> values;
};

template <class T>
const T* find_saved(const SavedRow& row, std::string_view column)
{
    const auto found = std::ranges::find(row.columns, column);
    return found == row.columns.end() ? nullptr : std::get_if<T>(&row.values[found - row.columns.begin()]);
}

std::optional<Id> find_saved_column(const SavedRow& row, std::string_view column)
{
    const Id* number = find_saved<Id>(row, column);
    return number ? std::optional(*number) : std::nullopt;
}

std::string_view find_saved_text(const SavedRow& row, std::string_view column)
{
    const std::string* text = find_saved<std::string>(row, column);
    return text ? *text : std::string_view();
}

void set_saved_column(SavedRow& row, std::string_view column, SqlValue value)
{
    if (const auto found = std::ranges::find(row.columns, column); found != row.columns.end())
        row.values[found - row.columns.begin()] = std::move(value);
}

using RowsByTable = std::map<std::string, std::vector<SavedRow>, std::less<>>;

/// Each table's rows by ascending id.
Result<RowsByTable> load_saved_rows(Db& db, Id trash_id)
{
    RowsByTable tables;
    std::optional<std::int64_t> last_number;
    const auto take = [&](const Row& cell) {
        std::string table = cell.text(0);
        std::vector<SavedRow>& rows = tables[table];
        if (std::exchange(last_number, cell.integer(1)) != cell.integer(1) || rows.empty())
            rows.push_back({.table = std::move(table)});
        rows.back().columns.push_back(cell.text(2));
        rows.back().values.push_back(cell.value(3));
    };
    TRY(db.each_row("SELECT tbl,row_no,col,val FROM trash_rows WHERE trash_id=?1 ORDER BY row_no,rowid", take,
                    trash_id));
    for (auto& [table, rows] : tables)
        std::ranges::stable_sort(rows, {},
                                 [](const SavedRow& row) { return find_saved_column(row, "id").value_or(0); });
    return tables;
}

// -- how the tables hang together

/// What is referred to comes before what refers to it.
constexpr std::string_view table_order[] = {
    "shifts", "customers",     "users",      "categories", "packs",         "layaways",
    "sales",  "layaway_items", "sale_items", "movements",  "stock_entries", "wallet",
};

struct Reference {
    std::string_view column;
    std::string_view table;
};

/// Not to users: who has a row in the bin is never deleted.
std::vector<Reference> list_references(const SavedRow& row)
{
    constexpr Reference shift{"shift_id", "shifts"};
    constexpr Reference customer{"customer_id", "customers"};
    constexpr Reference category{"category_id", "categories"};
    const std::string_view kind = find_saved_text(row, "kind");
    if (row.table == "layaways")
        return {customer};
    if (row.table == "sales")
        return {shift, customer, {"ref_id", kind == SaleKind::layaway ? "layaways" : "sales"}};
    if (row.table == "sale_items")
        return {{"sale_id", "sales"}, category};
    if (row.table == "layaway_items")
        return {{"layaway_id", "layaways"}, category};
    if (row.table == "wallet")
        return {{"sale_id", "sales"}, customer};
    if (row.table != "movements")
        return {};
    if (kind == MovementKind::sale || kind == MovementKind::cancellation || kind == MovementKind::credit_payment)
        return {shift, customer, {"ref_id", "sales"}};
    if (kind == MovementKind::layaway_payment || kind == MovementKind::layaway_refund)
        return {shift, customer, {"ref_id", "layaways"}};
    return {shift, customer};
}

/// Customers and categories keep their numbers for good: one that is in its place is the one that was meant.
Result<bool> never_left(Db& db, std::string_view table, Id id)
{
    if (table == "customers")
        return db.value<bool>("SELECT EXISTS(SELECT 1 FROM customers WHERE id=?1 AND active=1)", id);
    if (table == "categories")
        return db.value<bool>("SELECT EXISTS(SELECT 1 FROM categories WHERE id=?1)", id);
    return false;
}

/// "El ticket 12 regresó con el número ", for the tables whose numbers people know.
std::optional<std::string> start_of_note(std::string_view table, Id old_id)
{
    constexpr std::pair<std::string_view, std::string_view> subjects[] = {
        {"shifts", "El turno"}, {"layaways", "El apartado"}, {"sales", "El ticket"}};
    for (const auto& [name, subject] : subjects)
        if (name == table)
            return fmt::format("{} {} regresó con el número ", subject, old_id);
    return std::nullopt;
}

/// The note of a restore is the only record of the numbers that it changed.
Id number_after_restore(std::string_view note, std::string_view table, Id old_id)
{
    const auto start = start_of_note(table, old_id);
    const std::size_t place = start ? note.find(*start) : note.npos;
    if (place == note.npos)
        return old_id;
    note.remove_prefix(place + start->size());
    return parse_signed_int(note.substr(0, note.find('.'))).value_or(old_id);
}

struct Entry {
    Id id = 0;
    std::string kind;
    std::string label;
    std::optional<std::string> restored_at;
    std::string note;
};

Entry read_entry(const Row& row)
{
    return {row.integer(0), row.text(1), row.text(2), row.maybe_text(3), row.text(4)};
}

/// Today's number of a row that stayed behind when entry `trash_id` was deleted. It may have been deleted since,
/// and have come back with another number, more than once.
Result<Id> trace_number(Db& db, Id trash_id, std::string_view table, Id id)
{
    if (TRY(never_left(db, table, id)))
        return id;
    std::string back_since;
    for (;;) {
        const auto later = TRY(db.maybe_row(
            "SELECT id,kind,label,restored_at,restored_note FROM trash t WHERE id>?1 AND created_at>=?2 AND EXISTS"
            " (SELECT 1 FROM trash_rows WHERE trash_id=t.id AND tbl=?3 AND col='id' AND val=?4) ORDER BY id LIMIT "
            "1",
            read_entry, trash_id, back_since, table, id));
        if (!later)
            return id;
        if (!later->restored_at)
            return invalid(fmt::format("Primero restaura «{}», que también está en la papelera.", later->label));
        trash_id = later->id;
        back_since = *later->restored_at;
        id = number_after_restore(later->note, table, id);
    }
}

// -- putting it back

/// The names of columns come out of the store, so they are data, not text of the code.
Result<Id> insert_row(Db& db, const SavedRow& row)
{
    std::vector<std::string> names;
    for (const std::string& column : row.columns)
        names.push_back(quote_name(column));
    const std::vector<std::string> places(names.size(), "?");
    TRY(db.run(fmt::format("INSERT INTO {}({}) VALUES({})", row.table, join(names, ","), join(places, ",")),
               row.values));
    return db.last_insert_id();
}

class Restore {
public:
    Restore(Db& db, Id trash_id) : m_db(db), m_trash_id(trash_id) {}

    /// Returns the notes on the numbers that changed.
    Result<std::string> run()
    {
        RowsByTable saved = TRY(load_saved_rows(m_db, m_trash_id));
        for (const std::string_view table : table_order)
            for (SavedRow& row : saved[std::string(table)])
                TRY(put_back(table, row));
        TRY(take_layaways_from_stock());
        TRY(take_tickets_from_stock());
        TRY(recompute_other_tickets());
        TRY(recompute_other_shifts());
        return join(m_notes, " ");
    }

private:
    Result<void> put_back(std::string_view table, SavedRow& row)
    {
        TRY(follow_references(row));
        const std::optional<Id> old_id = find_saved_column(row, "id");
        if (old_id && table == "customers") {
            TRY(m_db.run("UPDATE customers SET active=1 WHERE id=?1", *old_id));
            if (m_db.changes() > 0)
                return {};
        }
        if (table == "categories")
            TRY(leave_taken_codes(row));
        const bool is_taken =
            TRY(m_db.value<bool>(fmt::format("SELECT COUNT(*)>0 FROM {} WHERE id=?1", table), old_id));
        if (is_taken || would_jump_the_line(table, old_id))
            set_saved_column(row, "id", {}); // for NULL, the database chooses
        const Id id = TRY(insert_row(m_db, row));

        m_restored[table].insert(id);
        if (old_id)
            m_numbers[{table, *old_id}] = id;
        if (const auto start = is_taken ? start_of_note(table, *old_id) : std::nullopt)
            m_notes.push_back(fmt::format("{}{}.", *start, id));
        if (const auto shift = find_saved_column(row, "shift_id"))
            m_shifts_with_new_rows.insert(*shift);
        return {};
    }

    /// Another category may have got its barcode or letter since, and a scan would ring up one of the two.
    Result<void> leave_taken_codes(SavedRow& category)
    {
        std::vector<std::string> codes;
        std::vector<std::string> holders;
        for (const auto& [column, code] : {std::pair("barcode", "código de barras"), {"letter", "letra"}}) {
            const auto holder = TRY(m_db.maybe_value<std::string>(
                fmt::format("SELECT name FROM categories WHERE {0}=?1 AND {0}<>'' AND auto=0", column),
                find_saved_text(category, column)));
            if (!holder)
                continue;
            set_saved_column(category, column, std::string());
            codes.emplace_back(code);
            if (std::ranges::count(holders, *holder) == 0)
                holders.push_back(*holder);
        }
        // In one short sentence, or the status line would cut off the second loss.
        if (!codes.empty())
            m_notes.push_back(fmt::format("Regresó sin {}, que ya {} {}.", join(codes, " ni "),
                                          holders.size() == 1 ? "tiene" : "tienen", join(holders, " y ")));
        return {};
    }

    /// The lines of a ticket or a layaway are in the order of their numbers: after one with a new number, none can
    /// keep its old one.
    bool would_jump_the_line(std::string_view table, std::optional<Id> old_id)
    {
        const std::set<Id>& earlier = m_restored[table];
        return table.ends_with("_items") && !earlier.empty() && old_id < *earlier.rbegin();
    }

    Result<void> follow_references(SavedRow& row)
    {
        for (const auto& [column, table] : list_references(row)) {
            const std::optional<Id> old_id = find_saved_column(row, column);
            if (!old_id)
                continue;
            const auto [known, is_new] = m_numbers.try_emplace({table, *old_id});
            if (is_new)
                known->second = TRY(trace_number(m_db, m_trash_id, table, *old_id));
            set_saved_column(row, column, known->second);
        }
        return {};
    }

    Result<void> take_layaways_from_stock()
    {
        for (const Id id : m_restored["layaways"]) {
            if (!TRY(m_db.value<bool>("SELECT status='activo' FROM layaways WHERE id=?1", id)))
                continue;
            const std::vector<SaleItem> items = TRY(list_layaway_items_for_restock(m_db, id));
            TRY(adjust_category_stock(m_db, items, -1));
        }
        return {};
    }

    /// Neither a cancelled ticket nor a delivered layaway gave pieces back when it was deleted.
    Result<void> take_tickets_from_stock()
    {
        for (const Id id : m_restored["sales"]) {
            const std::optional<SaleDetail> ticket = TRY(get_sale_detail(m_db, id));
            const std::optional<Id> layaway = TRY(find_ticket_layaway(m_db, id));
            if (!ticket || ticket->sale.is_cancelled() || (layaway && m_restored["layaways"].contains(*layaway)))
                continue;
            TRY(adjust_category_stock(m_db, ticket->items, -1));
        }
        return {};
    }

    /// A payment that was deleted alone counts again on its ticket.
    Result<void> recompute_other_tickets()
    {
        for (const Id movement : m_restored["movements"]) {
            const std::optional<Id> ticket = TRY(find_paid_ticket(m_db, movement));
            if (ticket && !m_restored["sales"].contains(*ticket))
                TRY(recompute_ticket_payments(m_db, *ticket));
        }
        return {};
    }

    /// A shift that came back with its rows brought its totals along.
    Result<void> recompute_other_shifts()
    {
        std::vector<Id> shifts;
        std::ranges::set_difference(m_shifts_with_new_rows, m_restored["shifts"], std::back_inserter(shifts));
        return recompute_closed_shift(m_db, shifts);
    }

    Db& m_db;
    Id m_trash_id;
    std::map<std::pair<std::string_view, Id>, Id> m_numbers; ///< by table and saved number: today's
    std::map<std::string_view, std::set<Id>> m_restored;     ///< by table, with today's numbers
    std::set<Id> m_shifts_with_new_rows;
    std::vector<std::string> m_notes;
};

} // namespace

Result<std::string> restore_from_trash(Db& db, const User& user, Id trash_id)
{
    if (!user.is_admin())
        return invalid("Solo un administrador puede restaurar lo que se borró.");
    auto tx = TRY(Transaction::begin(db));
    const auto entry = TRY(db.maybe_row("SELECT id,kind,label,restored_at,restored_note FROM trash WHERE id=?1",
                                        read_entry, trash_id));
    if (!entry)
        return not_found("lo borrado");
    if (entry->restored_at)
        return invalid("Esto ya se restauró.");

    std::string note = TRY(Restore(db, trash_id).run());
    TRY(db.run("UPDATE trash SET restored_at=?2, restored_by=?3, restored_note=?4 WHERE id=?1", trash_id,
               now_timestamp(), user.id, note));
    TRY(write_audit(db, user.id, "restaurar",
                    fmt::format("{}: {}{}", entry->kind, entry->label, note.empty() ? "" : " (" + note + ")")));
    TRY(tx.commit());
    return note;
}

} // namespace tendora
