/// What the shop is owed today, in credits and in layaways.
#pragma once

#include "comun/vencimiento.h"
#include "db/base/db.h"
#include "db/base/tipos.h"

#include <string>
#include <vector>

namespace tendora {

struct DebtorRow {
    std::string name;
    Cents balance = 0;
    DueDateText due; ///< empty when nobody knows since when
};

/// A credit that falls due today is overdue; a layaway is not until tomorrow.
struct Receivables {
    std::vector<DebtorRow> debtors; ///< highest balance first, then the oldest debt
    Cents credits = 0;
    Cents overdue_credits = 0;
    std::int64_t overdue_credit_count = 0;

    std::int64_t open_layaways = 0;
    Cents layaway_rest = 0;
    Cents overdue_layaway_rest = 0;
    std::int64_t overdue_layaway_count = 0;
    std::int64_t due_soon_count = 0; ///< today or in the next three days
};

Result<Receivables> build_receivables(Db& db);

} // namespace tendora
