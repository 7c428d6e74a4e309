/// What customers owe on credit and since when, worked out from every line of their accounts.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>

namespace tendora {

struct CreditAccount {
    Cents balance = 0;
    std::optional<std::string> since; ///< of what is owed now; once all is paid, of the first debt there was
};

using CreditAccounts = std::unordered_map<Id, CreditAccount>; ///< by customer; who is missing never had one

/// Of the customers that a condition on `customer_id` chooses.
Result<CreditAccounts> read_credit_accounts(Db& db, std::string_view chosen, std::span<const SqlValue> values = {});

} // namespace tendora
