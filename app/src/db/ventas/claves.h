/// A phone that got no answer sends its sale again under the same key, perhaps to a program that has died and
/// started again meanwhile. The keys of the last fifty such sales lie among the settings.
#pragma once

#include "comun/json_registro.h"
#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <string>
#include <string_view>

namespace tendora {

struct RepeatKey {
    std::string key;   ///< empty: the sale will not be repeated
    std::string order; ///< a digest of what was asked for: another sale under the same key has another
};

/// A sale as it was answered. Its ticket may have been deleted since, and the number be another's.
struct AnsweredSale {
    Id ticket = 0;
    Cents total = 0;
    std::optional<Id> cliente;
    std::string pedido;

    JSON_FIELDS(ticket, total, cliente, pedido)
};

/// In the sale's transaction. A key that is already there is an error: the sale must not be made twice.
Result<void> keep_repeat_key(Db& db, std::string_view key, const AnsweredSale& sale);

Result<std::optional<AnsweredSale>> find_sale_by_repeat_key(Db& db, std::string_view key);

} // namespace tendora
