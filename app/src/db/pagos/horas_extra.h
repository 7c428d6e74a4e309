/// The hours that people work beyond their normal ones.
#pragma once

#include "comun/fechas.h"
#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct OvertimeEntry {
    Id id = 0;
    std::string user_name;
    std::string day;
    std::int64_t minutes = 0;
    std::string note;
    Cents pay = 0; ///< agreed for these hours; 0: what the law says

    bool operator==(const OvertimeEntry&) const = default;
};

/// Between two stored days, both included; newest first.
Result<std::vector<OvertimeEntry>> list_overtime(Db& db, std::string_view from, std::string_view to);

Result<std::int64_t> sum_overtime_minutes(Db& db, Id user_id, Date from, Date to);
Result<std::int64_t> sum_week_overtime_minutes(Db& db, Id user_id, Date day); ///< from Monday to Sunday

/// What that many more minutes would add, by law, to the pay of that day's week. No more than a week has are
/// counted.
Result<Cents> quote_overtime_pay(Db& db, Id user_id, Date day, std::int64_t minutes);

/// What to add to the answer when hours of that day were noted: a wage that is paid is final, and takes in no more
/// of them. Begins with a blank; empty while the day is still to be paid.
std::string warn_of_paid_day(Db& db, Id user_id, Date day);

// -- for administrators; each opens its own transaction

Result<Id> add_overtime(Db& db, const User& actor, Id user_id, std::string_view day, std::int64_t minutes,
                        Cents pay, std::string_view note);
Result<void> delete_overtime(Db& db, const User& actor, Id id); ///< for good

} // namespace tendora
