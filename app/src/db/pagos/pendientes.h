/// What the shop owes its staff: the pay of one period, and the periods that are due and not paid.
#pragma once

#include "comun/fechas.h"
#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string>
#include <vector>

namespace tendora {

struct PeriodPay {
    std::string period_from;
    std::string period_to;
    Id user_id = 0;
    Cents base = 0;
    std::int64_t extra_minutes = 0;
    Cents extra_pay = 0;
    bool over_cap = false;      ///< in one of its weeks, overtime passed what is paid double
    bool below_minimum = false; ///< of the present year, whenever the period was
    bool already_paid = false;  ///< at least one of its days

    Cents total() const { return add_money(base, extra_pay); }
    bool operator==(const PeriodPay&) const = default;
};

struct PendingPay {
    PeriodPay pay;
    std::string name;
    Id user_id = 0;
    Date period_end;
};

struct PendingPaySummary {
    Id user_id = 0;
    Cents total = 0;
    std::int64_t periods = 0;
    Date earliest_end;

    bool operator==(const PendingPaySummary&) const = default;
};

/// Of the person's period that ends on `end`.
Result<PeriodPay> compute_period_pay(Db& db, Id user_id, Date end);

inline constexpr std::int64_t days_owed_by_the_day = 60;

/// Oldest first. By the week or the fortnight: the last period and, from a week before its end, the present one.
/// By the day: the days worked of the last 60. Nothing for the time before somebody's first day.
Result<std::vector<PendingPay>> list_pending_pays(Db& db, Date today);

/// Those that ended before today, person by person; the largest debt first.
Result<std::vector<PendingPaySummary>> summarize_pending_pays(Db& db, Date today);

/// What to answer when somebody has been switched off: "Se le deben $2,000.00 de sueldo." before the `answer`. The
/// lists above show only who is active.
std::string name_unpaid_wages(Db& db, Id leaving, const std::string& answer);

} // namespace tendora
