/*
 * Adds up sale lines per category inside SQLite through an aggregate function of its own.
 * `add_line` runs for each line and fills a map, `hand_over` packs the map into one blob, and
 * `sum_sold` unpacks it. A connection needs `install_sum_of_sold` before `sum_sold` can work on
 * it.
 */
#include "db/inventario/vendido.h"

#include <fmt/format.h>
#include <sqlite3.h>

#include <cstring>
#include <memory>
#include <span>

namespace tendora {

namespace {

// Travels as raw bytes within one process, so it must stay plain data without pointers.
struct CategorySum {
    Id category;
    Sold sold;
};

/// SQLite keeps the address of the sums while it goes through the lines.
SoldByCategory*& sums_of(sqlite3_context* context)
{
    // SQLite zeroes this memory on the first call, so the pointer starts as null.
    return *static_cast<SoldByCategory**>(sqlite3_aggregate_context(context, sizeof(SoldByCategory*)));
}

void add_line(sqlite3_context* context, int, sqlite3_value** line)
{
    if (sqlite3_value_type(line[0]) == SQLITE_NULL)
        return;
    SoldByCategory*& sums = sums_of(context);
    if (!sums)
        sums = new SoldByCategory;
    Sold& sold = (*sums)[sqlite3_value_int64(line[0])];
    const std::int64_t pieces = sqlite3_value_int64(line[1]);
    // 3 pieces at 10000 with a discount of 500 add 29500: the discount is for the whole line, not
    // per piece.
    const Cents before_discount = multiply_money(sqlite3_value_int64(line[2]), pieces);
    sold.pieces = add_money(sold.pieces, pieces);
    sold.amount = add_money(sold.amount, subtract_money(before_discount, sqlite3_value_int64(line[3])));
}

void hand_over(sqlite3_context* context)
{
    // Takes ownership, so the map is freed here; it is null if no line had a category.
    const std::unique_ptr<SoldByCategory> sums(std::exchange(sums_of(context), nullptr));
    std::vector<CategorySum> list;
    if (sums)
        for (const auto& [category, sold] : *sums)
            list.push_back({category, sold});
    const auto bytes = std::as_bytes(std::span(list));
    // SQLite must copy the bytes, since `list` ends with this function.
    sqlite3_result_blob64(context, bytes.data(), bytes.size(), SQLITE_TRANSIENT);
}

} // namespace

Result<SoldByCategory> sum_sold(Db& db, std::string_view lines)
{
    // `lines` becomes part of the SQL as it stands and must name the lines `i`.
    const SqlValue answer = TRY(
        db.value<SqlValue>(fmt::format("SELECT sum_of_sold(i.category_id,i.qty,i.price,i.discount) {}", lines)));
    SoldByCategory sums;
    // Anything but a blob means there were no sums, and the map stays empty.
    if (const auto* bytes = std::get_if<Blob>(&answer))
        for (std::size_t at = 0; at < bytes->size(); at += sizeof(CategorySum)) {
            CategorySum sum{};
            std::memcpy(&sum, bytes->data() + at, sizeof sum);
            sums.emplace(sum.category, sum.sold);
        }
    return sums;
}

void install_sum_of_sold(Connection& connection)
{
    // SQLITE_DIRECTONLY keeps the function out of triggers and views.
    sqlite3_create_function_v2(connection.handle(), "sum_of_sold", 4, SQLITE_UTF8 | SQLITE_DIRECTONLY, nullptr,
                               nullptr, add_line, hand_over, nullptr);
}

} // namespace tendora
