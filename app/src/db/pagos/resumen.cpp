/*
 * Puts together the figures of one month from the sales report, the tax regime and the payroll.
 * Sales and tax estimates fill the summary first; the payroll then adds wages, the tax on them
 * and, person by person, social security and provisions. The result is a separate subtraction over
 * the finished summary. The regime is a setting read anew for each summary.
 */
#include "db/pagos/resumen.h"

#include "comun/codigos.h"
#include "db/base/ajustes.h"
#include "db/pagos/nomina.h"
#include "db/pagos/reglas.h"
#include "db/pagos/sueldos.h"
#include "db/reportes/ventas.h"

namespace tendora {
namespace {

// Counts wage payments alone, as base plus overtime; payments of other kinds add nothing.
Cents sum_wages_of(std::span<const PayrollEntry> payments, std::string_view name)
{
    Cents sum = 0;
    for (const PayrollEntry& payment : payments)
        if (payment.kind == PayrollKind::wage && payment.user_name == name)
            sum = add_money(sum, add_money(payment.base, payment.extra_pay));
    return sum;
}

Result<void> add_payroll(Db& db, Date first, Date last, MonthSummary& summary)
{
    const auto payments = TRY(list_payroll(db, to_stored_day(first), to_stored_day(last)));
    for (const PayrollEntry& payment : payments)
        summary.wages = add_money(summary.wages, payment.total);
    // Needs the finished sum of wages, so it comes after the loop.
    summary.payroll_tax = estimate_payroll_tax(summary.wages);

    const auto staff = TRY(list_paid_staff(db));
    // Goes through the staff who have a wage now, whether or not they were paid in this month.
    for (const auto& [user, row] : staff) {
        const PayProfile profile = to_pay_profile(row);
        summary.imss = add_money(summary.imss, estimate_imss(profile, sum_wages_of(payments, user.name)));
        summary.provision = add_money(summary.provision, compute_monthly_provision(profile, last));
    }
    return {};
}

} // namespace

Result<MonthSummary> get_month_summary(Db& db, const User& user, std::int64_t year, std::int64_t month)
{
    TRY(require_payments_admin(user));
    // Checked before the casts to int and before a date is built from them.
    if (year < 0 || year > 9999 || month < 1 || month > 12)
        return invalid("Mes no válido.");
    const Date first{static_cast<int>(year), static_cast<int>(month), 1};
    const Date last = get_last_day_of_month(first);

    // Keeps one view of the database for all the reads below, so a sale or payment saved meanwhile
    // can't show up in just some of the figures.
    const auto reading = TRY(ReadTransaction::begin(db));
    const SalesReport report = TRY(build_sales_report(db, user, to_stored_day(first), to_stored_day(last)));
    const bool empresarial = TRY(is_regime_empresarial(db));
    const Cents card_transfer = add_money(card_total(report.summary), transfer_total(report.summary));
    const TaxEstimate tax = estimate_tax(empresarial, card_transfer);
    MonthSummary summary{
        .isr = tax.isr,
        .regime_label = tax_regime_label(empresarial),
        .sold = total_sold(report),
        .card_transfer = card_transfer,
        .packs_total = report.packs_total,
        .packs_count = report.packs_count,
        .iva = tax.iva,
        .isr_rate = tax.rate,
    };
    TRY(add_payroll(db, first, last, summary));
    return summary;
}

Cents month_result(const MonthSummary& summary)
{
    Cents left = summary.sold;
    // The provision is not taken off, and a missing ISR counts as 0. Sales of 1,000 with bales of
    // 400, wages of 300 and 50 in taxes leave 250; the result may be negative.
    for (const Cents gone : {summary.packs_total, summary.wages, summary.imss, summary.payroll_tax, summary.iva,
                             summary.isr.value_or(0)})
        left = subtract_money(left, gone);
    return left;
}

std::string_view tax_regime_label(bool empresarial)
{
    return empresarial ? "Actividad Empresarial" : "RESICO";
}

YesOrNo is_regime_empresarial(Db& db)
{
    const std::string regime = TRY(get_setting(db, "tax_regime"));
    // Every other text, an empty one included, counts as RESICO.
    return regime == "empresarial";
}

Result<void> set_tax_regime(Db& db, const User& user, bool empresarial)
{
    TRY(require_payments_admin(user));
    return save_settings(db, user, {{"tax_regime", empresarial ? "empresarial" : "resico"}});
}

} // namespace tendora
