/// What really remained of a month: its sales less bales, wages and rough taxes.
#pragma once

#include "db/base/db.h"
#include "db/base/tipos.h"

#include <optional>
#include <string_view>

namespace tendora {

struct MonthSummary {
    std::optional<Cents> isr; ///< none under the business regime
    std::string_view regime_label;
    Cents sold = 0;
    Cents card_transfer = 0; ///< less their refunds; the income on which IVA and ISR are estimated
    Cents packs_total = 0;
    std::int64_t packs_count = 0;
    Cents wages = 0; ///< payments of every kind
    Cents imss = 0;
    Cents payroll_tax = 0;
    Cents iva = 0;
    std::int64_t isr_rate = 0; ///< in tenths of a percent
    Cents provision = 0;       ///< to set aside for the Christmas bonus and the vacation premium

    bool operator==(const MonthSummary&) const = default;
};

/// Administrators only.
Result<MonthSummary> get_month_summary(Db& db, const User& user, std::int64_t year, std::int64_t month);

Cents month_result(const MonthSummary& summary);

std::string_view tax_regime_label(bool empresarial);
YesOrNo is_regime_empresarial(Db& db);

/// Administrators only. Opens its own transaction. Nothing of an estimate is stored, so past months change too.
Result<void> set_tax_regime(Db& db, const User& user, bool empresarial);

} // namespace tendora
