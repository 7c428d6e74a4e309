/*
 * Adds up what customers owe on credit and what is left to pay on active layaways, and sets apart
 * what is overdue. build_receivables runs both parts in one read transaction, so they describe the
 * same moment, and each part fills its own fields of the result.
 */
#include "db/reportes/por_cobrar.h"

#include "comun/fechas.h"
#include "db/apartados/apartados.h"
#include "db/clientes/clientes.h"
#include "db/clientes/creditos.h"

#include <algorithm>

namespace tendora {
namespace {

Result<void> add_debtors(Db& db, Receivables& owed)
{
    const CreditDays term = TRY(load_credit_day_settings(db));
    const std::vector<CustomerRow> debtors = TRY(list_customers(db, "", no_limit, true));
    for (const CustomerRow& debtor : debtors) {
        // Without a known start the debt gets an empty due text; its balance counts in the credits
        // all the same.
        const DueDateText due =
            debtor.debt_since ? describe_due_date(*debtor.debt_since, term.credit_days) : DueDateText{};
        owed.credits = add_money(owed.credits, debtor.balance);
        if (due.overdue) {
            owed.overdue_credits = add_money(owed.overdue_credits, debtor.balance);
            ++owed.overdue_credit_count;
        }
        owed.debtors.push_back({debtor.name, debtor.balance, due});
    }
    // Being stable, the sort leaves equal balances in the order in which list_customers gave them.
    std::ranges::stable_sort(owed.debtors, std::greater{}, &DebtorRow::balance);
    return {};
}

Result<void> add_layaways(Db& db, Receivables& owed)
{
    // Stored days compare correctly as text: on the 10th this is the 13th, and a layaway due on
    // the 13th still counts as soon.
    const std::string soon = date_in_days(3);
    const std::vector<Layaway> layaways = TRY(list_layaways(db, "", LayawayFilter::Active, std::nullopt));
    owed.open_layaways = std::ssize(layaways);
    for (const Layaway& layaway : layaways) {
        owed.layaway_rest = add_money(owed.layaway_rest, layaway.remaining());
        if (is_layaway_overdue(layaway)) {
            owed.overdue_layaway_rest = add_money(owed.overdue_layaway_rest, layaway.remaining());
            ++owed.overdue_layaway_count;
        } else if (layaway.due_date <= soon) {
            // Reached only by those not overdue, so no layaway is counted in both groups.
            ++owed.due_soon_count;
        }
    }
    return {};
}

} // namespace

Result<Receivables> build_receivables(Db& db)
{
    const auto reading = TRY(ReadTransaction::begin(db));
    Receivables owed;
    TRY(add_debtors(db, owed));
    TRY(add_layaways(db, owed));
    return owed;
}

} // namespace tendora
