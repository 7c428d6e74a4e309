/// Binds a list of values whose length is known only while running.
#pragma once

#include "comun/sqlite.h"

#include <span>

namespace tendora {

/// Calls `use` with up to four values; a statement refuses a number of them that is not its own.
///
///     with_parameters(parameters, [&](const auto&... values) { return db.rows(sql, read, values...); });
template <class Use>
auto with_parameters(std::span<const SqlValue> list, Use&& use)
{
    switch (list.size()) {
    case 0:
        return use();
    case 1:
        return use(list[0]);
    case 2:
        return use(list[0], list[1]);
    case 3:
        return use(list[0], list[1], list[2]);
    default:
        return use(list[0], list[1], list[2], list[3]);
    }
}

} // namespace tendora
