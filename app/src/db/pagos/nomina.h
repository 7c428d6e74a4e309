/// The payroll: money paid to the staff. A payment is final.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct PayrollPayment {
    Id user_id = 0;
    std::string kind; ///< a `PayrollKind`; only a wage settles a period
    std::string period_from;
    std::string period_to;
    Cents base = 0;
    std::int64_t extra_minutes = 0;
    Cents extra_pay = 0;
    Cents other = 0;
    Cents deductions = 0;
    std::string source; ///< see comun/origen_dinero.h
    std::string note;

    Cents total() const { return subtract_money(add_money(add_money(base, extra_pay), other), deductions); }
};

struct PayrollEntry {
    Id id = 0;
    std::string user_name;
    std::string kind;
    std::string period_from;
    std::string period_to;
    Cents base = 0;
    std::int64_t extra_minutes = 0;
    Cents extra_pay = 0;
    Cents other = 0;
    Cents deductions = 0;
    Cents total = 0;
    std::string source;
    std::string note;
    std::string paid_at;
    std::string paid_by_name;

    bool operator==(const PayrollEntry&) const = default;
};

/// Administrators only. Opens its own transaction, which also holds the withdrawal of a payment from the drawer.
Result<Id> pay_employee(Db& db, const User& actor, const PayrollPayment& payment);

/// The same, in the caller's transaction.
Result<Id> insert_payroll_payment(Db& db, const User& actor, const PayrollPayment& payment);

Result<PayrollEntry> get_payroll_entry(Db& db, Id id);

/// Whether a payment of this kind was made for one of the days between two stored ones, both included.
Result<bool> is_any_day_paid(Db& db, Id user_id, std::string_view kind, std::string_view from, std::string_view to);

/// Paid between two stored days, both included; newest first.
Result<std::vector<PayrollEntry>> list_payroll(Db& db, std::string_view from, std::string_view to);

} // namespace tendora
