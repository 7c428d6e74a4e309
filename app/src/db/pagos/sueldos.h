/// What each person earns, and how often they are paid.
#pragma once

#include "comun/nomina.h"
#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string>
#include <vector>

namespace tendora {

/// As stored. Who has none has these defaults; without a weekly wage nobody is paid through the payroll.
struct PayProfileRow {
    Id user_id = 0;
    Cents weekly = 0;
    std::int64_t hours = 46;
    std::string frequency = "semanal";
    int pay_weekday = 4; ///< 0 is Monday
    bool imss = false;
    std::string start_day; ///< a stored day, or empty

    bool operator==(const PayProfileRow&) const = default;
};

struct PaidPerson {
    User user;
    PayProfileRow profile;
};

PayProfile to_pay_profile(const PayProfileRow& row); ///< for the labour rules

Result<PayProfileRow> get_pay_profile(Db& db, Id user_id);

/// The active people who have a wage: administrators first, then by name.
Result<std::vector<PaidPerson>> list_paid_staff(Db& db);

/// Administrators only. Opens its own transaction.
Result<void> save_pay_profile(Db& db, const User& actor, const PayProfileRow& row);

} // namespace tendora
