/*
 * Sums up the cash of one shift, or of a whole day's shifts, through `add_shift`.
 */
#include "comun/turno.h"
#include "db/caja/caja.h"

namespace tendora {

Result<CashSummary> get_shift_summary(Db& db, Id shift_id)
{
    CashSummary summary;
    TRY(add_shift(db, summary, shift_id));
    return summary;
}

// A shift counts in full for the day it was opened, even past midnight.
Result<CashSummary> day_cash_totals(Db& db, std::string_view day)
{
    const auto shifts = TRY(db.rows(
        "SELECT id FROM shifts WHERE substr(opened_at,1,10)=?1", [](const Row& row) { return row.integer(0); },
        day));
    CashSummary summary;
    for (const Id shift_id : shifts)
        TRY(add_shift(db, summary, shift_id));
    return summary;
}

} // namespace tendora
