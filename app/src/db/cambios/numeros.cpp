#include "db/cambios/numeros.h"

#include <fmt/core.h>

namespace tendora {
namespace {

/// `mark` is an expression by which the row is known again. The till only ever gives a higher id.
std::optional<Id> follow_row(Db& former, Db& fresh, std::string_view table, std::string_view mark, Id id)
{
    const auto known_by =
        former.maybe_value<std::string>(fmt::format("SELECT {} FROM {} WHERE id=?1", mark, table), id);
    if (!known_by)
        return std::nullopt;
    if (!*known_by)
        return 0;
    return fresh
        .maybe_value<Id>(fmt::format("SELECT id FROM {} WHERE id>=?1 AND {}=?2 ORDER BY id LIMIT 1", table, mark),
                         id, **known_by)
        .value_or(std::nullopt);
}

} // namespace

std::optional<Id> follow_customer(Db& former, Db& fresh, Id id)
{
    return follow_row(former, fresh, "customers", "created_at||name", id);
}

std::optional<Id> follow_category(Db& former, Db& fresh, Id id)
{
    return follow_row(former, fresh, "categories", "name", id);
}

} // namespace tendora
