/// Credit accounts. They have no table: an account is the customer's credit sales, less the payments, plus what
/// was owed in the previous system.
#pragma once

#include "comun/ajustes.h"
#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct StatementLine {
    std::string date;
    std::string description;
    Cents charge = 0;
    Cents payment = 0;
    std::string method; ///< of a payment
    std::string user_name;

    bool operator==(const StatementLine&) const = default;
};

struct CreditDays {
    std::int64_t credit_days = default_number("credit_days"); ///< how long a credit may run: 1 to 365
    std::int64_t credit_warn_days =
        default_number("credit_warn_days"); ///< how long before that the shop is warned: 0 to `credit_days`

    bool operator==(const CreditDays&) const = default;
};

Result<Cents> get_customer_credit_balance(Db& db, Id customer_id); ///< 0 for an id that nobody has
Result<std::optional<std::string>> get_customer_debt_since(Db& db, Id customer_id);
Result<std::vector<StatementLine>> build_customer_statement(Db& db, Id customer_id); ///< oldest first
Result<CreditDays> load_credit_day_settings(Db& db);

std::string describe_credit_limit(Cents limit); ///< the amount, or "Sin límite"

/// Only administrators exceed or change a limit.
Result<void> check_credit_limit_permission(const User& user);

// -- writing; each opens its own transaction

Result<void> set_credit_limit(Db& db, const User& user, Id customer_id, Cents limit);

/// At most what is owed; it earns wallet credit. Returns the new movement's id. Only at the till.
Result<Id> register_credit_payment(Db& db, const User& user, Id shift_id, Id customer_id, Cents amount,
                                   std::string_view method);

} // namespace tendora
