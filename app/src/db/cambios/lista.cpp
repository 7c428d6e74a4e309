/*
 * Turns logged row changes into the JSON text of a change list and such text back into typed ops.
 * Both ways pass through one struct that mirrors the written form. Reading gives the whole list or
 * none, and whether a table may be changed is a separate question, answered by name.
 */
#include "db/cambios/lista.h"

#include "comun/json.h"
#include "comun/json_registro.h"

#include <algorithm>
#include <array>
#include <limits>

namespace tendora {
namespace {

struct WrittenOp {
    std::string t;
    std::string a;
    std::optional<Json> v;
    std::optional<Json> w;

    // These names are the keys of the written form and their order is that of its array form, so
    // changing either changes what the other computer must send.
    JSON_FIELDS(t, a, v, w)
};

std::optional<Json> parse_row(const std::optional<std::string>& text)
{
    // Text that is missing or no JSON object gives none, which is written as null.
    auto row = text ? parse_json(*text) : std::nullopt;
    return row && row->is_object() ? std::move(row) : std::nullopt;
}

SqlValue json_to_sql_value(const Json& value)
{
    constexpr std::uint64_t largest_integer = std::numeric_limits<std::int64_t>::max();
    if (value.is_boolean())
        return std::int64_t{value.get<bool>()};
    // Must come before the general number case: 9223372036854775808 does not fit an int64 and is
    // kept as a double.
    if (value.is_number_float() || (value.is_number_unsigned() && value.get<std::uint64_t>() > largest_integer))
        return value.get<double>();
    if (value.is_number())
        return value.get<std::int64_t>();
    if (value.is_string())
        return value.get<std::string>();
    // Null, arrays and objects all end up as SQL NULL.
    return {};
}

std::optional<RowValues> to_row_values(const std::optional<Json>& row)
{
    if (!row)
        return std::nullopt;
    RowValues values;
    for (const auto& [column, value] : row->items())
        values.emplace(column, json_to_sql_value(value));
    return values;
}

std::optional<Op> parse_op(const WrittenOp& op)
{
    if ((op.v && !op.v->is_object()) || (op.w && !op.w->is_object()))
        return std::nullopt;
    return Op{op.t, op.a, to_row_values(op.v), to_row_values(op.w)};
}

} // namespace

std::string write_change_list(std::span<const LoggedOp> log)
{
    std::vector<WrittenOp> list;
    for (const LoggedOp& op : log)
        list.push_back({op.table, op.action, parse_row(op.before), parse_row(op.after)});
    return write_json(list);
}

std::optional<std::vector<Op>> read_change_list(std::string_view text)
{
    const auto written = read_json<std::vector<WrittenOp>>(text);
    if (!written)
        return std::nullopt;
    std::vector<Op> list;
    for (const WrittenOp& each : *written) {
        auto op = parse_op(each);
        if (!op)
            return std::nullopt;
        list.push_back(std::move(*op));
    }
    return list;
}

bool is_shared_table(std::string_view table)
{
    constexpr std::array<std::string_view, 13> tables{
        "attendance", "audit",        "categories", "customers", "movements", "overtime",     "pack_payments",
        "packs",      "pay_profiles", "payroll",    "products",  "settings",  "stock_entries"};
    // Compares exactly, so "Users" or "AUDIT" is not found.
    return std::ranges::find(tables, table) != tables.end();
}

} // namespace tendora
