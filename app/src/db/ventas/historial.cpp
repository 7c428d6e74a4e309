/*
 * Picks the first rows of a history made of two tables, sales and layaways, under one sort order.
 * keys_of turns a column into SQL expressions, order_by_name ranks people where names decide, and
 * choose_first sorts both tables together but fetches only references. read_history then loads
 * whole records for the chosen ids alone, all within one read transaction.
 */
#include "db/ventas/historial.h"

#include "comun/orden.h"

#include <fmt/format.h>

#include <map>
#include <string>
#include <string_view>

namespace tendora {
namespace {

/// What the rows of a column are compared by, and whose name that is.
struct Keys {
    // Both are SQL expressions over a row `r` or the joined `place`. They are pasted into the
    // query, so they must stay texts of the code.
    std::string_view of_sale;
    std::string_view of_layaway;
    std::string_view person = "NULL"; ///< the column with the id
    std::string_view people = "";     ///< their table
};

Keys keys_of(HistoryColumn column)
{
    // Status leaves the switch for the last return: there a sale's key is the number 0 or 1 and a
    // layaway's is a text, and SQLite sorts numbers before texts.
    switch (column) {
    case HistoryColumn::Number:
        return {"r.id", "r.id"};
    case HistoryColumn::Date:
        return {"r.created_at", "r.created_at"};
    case HistoryColumn::Cashier:
        return {"place", "place", "r.user_id", "users"};
    case HistoryColumn::Kind: // as their labels are sorted
        return {"iif(r.kind='apartado','apartado entregado',iif(r.kind='contado','venta',r.kind))", "'apartado'"};
    case HistoryColumn::Customer:
        return {"place", "place", "r.customer_id", "customers"};
    case HistoryColumn::Total:
        return {"r.total", "r.total"};
    case HistoryColumn::Status:
        break;
    }
    return {"r.status='cancelada'", "r.status"};
}

std::string as_json(const std::vector<Id>& ids)
{
    return fmt::format("[{}]", fmt::join(ids, ","));
}

/// SQLite cannot sort names as people do: "[[7],[3,12]]" when 3 and 12 are of one name, which comes after 7's.
Result<std::string> order_by_name(Db& db, std::string_view people)
{
    std::map<std::string, std::vector<Id>> ids_by_name;
    // Without a table of people the result is "[]", an empty list of places for the join.
    if (!people.empty())
        TRY(db.each_row(fmt::format("SELECT id,name FROM {}", people), [&](const Row& row) {
            // Names with an equal sort key share one entry and so one place, which leaves their
            // order to the date.
            ids_by_name[sort_text_key(row.text(1))].push_back(row.integer(0));
        }));
    std::vector<std::string> places;
    for (const auto& [name, ids] : ids_by_name)
        places.push_back(as_json(ids));
    return fmt::format("[{}]", fmt::join(places, ","));
}

struct Reference {
    bool is_layaway = false;
    Id id = 0;
};

Result<std::vector<Reference>> choose_first(Db& db, HistoryOrder order, std::size_t most)
{
    const Keys keys = keys_of(order.column);
    const std::string places = TRY(order_by_name(db, keys.people));
    // The cast has SQLite make an index of the places; without it, a sort by name takes half a minute.
    const std::string sql = fmt::format(
        R"(WITH places(place, person) AS MATERIALIZED (SELECT of_name.key, CAST(one.value AS INTEGER)
               FROM json_each(?1) of_name, json_each(of_name.value) one)
           SELECT 0 AS is_layaway, r.id, r.created_at, {0} AS key FROM sales r LEFT JOIN places ON person={2}
           UNION ALL
           SELECT 1, r.id, r.created_at, {1} FROM layaways r LEFT JOIN places ON person={2}
           ORDER BY key {3} NULLS LAST, 3 DESC, 1, 2 DESC LIMIT ?2)",
        keys.of_sale, keys.of_layaway, keys.person, order.descending ? "DESC" : "ASC");
    // For "[[7],[3,12]]" the index in the outer list becomes the place: 7 gets 0, 3 and 12 get 1.
    // Equal keys fall back to the date, then to tickets before layaways, then to the higher id.
    return db.rows(
        sql, [](const Row& row) { return Reference{row.flag(0), row.integer(1)}; }, places,
        static_cast<std::int64_t>(most));
}

} // namespace

Result<HistoryBeginning> read_history(Db& db, HistoryOrder order, std::size_t most)
{
    // Held to the end, so that the choice, the records and the count come from the same state of
    // the database.
    const auto reading = TRY(ReadTransaction::begin(db));
    const std::vector<Reference> first = TRY(choose_first(db, order, most));
    std::vector<Id> sales;
    std::vector<Id> layaways;
    for (const Reference& chosen : first)
        (chosen.is_layaway ? layaways : sales).push_back(chosen.id);
    HistoryBeginning history;
    // Sorted by id, not by the chosen column: the result tells which records come first, and
    // whoever shows them has to sort them again.
    history.sales = TRY(collect_sales(db, "WHERE s.id IN (SELECT value FROM json_each(?1)) ORDER BY s.id DESC",
                                      {{as_json(sales)}}));
    history.layaways = TRY(collect_layaways(
        db, "WHERE l.id IN (SELECT value FROM json_each(?1)) ORDER BY l.id DESC", {{as_json(layaways)}}));
    history.count =
        TRY(db.value<std::int64_t>("SELECT (SELECT COUNT(*) FROM sales)+(SELECT COUNT(*) FROM layaways)"));
    return history;
}

} // namespace tendora
