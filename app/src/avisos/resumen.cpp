/*
 * Works out from the books what the staff should be warned of and counts it for whoever is acting.
 * compute_alerts fills one AlertSummary, reading by reading; what fails on the way through take
 * leaves a default value and its error, so the other lists still come out. The layaway and debtor
 * steps come last because they use the day limits loaded before them.
 */
#include "avisos/resumen.h"

#include "comun/fechas.h"
#include "db/caja/caja.h"
#include "servicios/categoria.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"

namespace tendora {
namespace {

/// What could not be read is left out, and said.
template <class T>
T take(AlertSummary& summary, Result<T> read)
{
    // A later failure replaces an earlier one, and a good reading never clears it.
    if (!read)
        summary.failure = read.error();
    return std::move(read).value_or(T());
}

Result<bool> has_too_much_cash(Db& db)
{
    const Cents limit = TRY(get_money_setting(db, "cash_alert"));
    const std::optional<Shift> shift = TRY(get_open_shift(db));
    // A limit of zero or less turns the warning off. Holding exactly the limit does not warn
    // either.
    if (limit <= 0 || !shift)
        return false;
    const CashSummary summary = TRY(get_shift_summary(db, shift->id));
    return expected_cash(summary) > limit;
}

void add_layaways(Db& db, AlertSummary& summary)
{
    const std::string today = today_text();
    const std::string horizon = date_in_days(summary.alert_days);
    // With alert_days 3, a layaway due today or in three days is due soon, one due in four is left
    // out. The dates are compared as text, so all three must be written in the same sortable form.
    for (Layaway& layaway : take(summary, list_layaways(db, "", LayawayFilter::Active, std::nullopt))) {
        if (layaway.due_date < today)
            summary.overdue_layaways.push_back(std::move(layaway));
        else if (layaway.due_date <= horizon)
            summary.due_soon_layaways.push_back(std::move(layaway));
    }
}

void add_debtors(Db& db, AlertSummary& summary)
{
    const Date today = local_today();
    for (CustomerRow& customer : take(summary, list_customers(db, "", no_limit, true))) {
        if (!customer.debt_since)
            continue;
        // A day that cannot be parsed counts as today, which makes the debt 0 days old.
        const Date since = parse_stored_day(*customer.debt_since).value_or(today);
        const std::int64_t days = days_from_epoch(today) - days_from_epoch(since);
        // With 30 days of credit and 5 of warning, a debt is listed from its 25th day on.
        if (days >= summary.credit.credit_days - summary.credit.credit_warn_days)
            summary.debtors.push_back({std::move(customer), days});
    }
}

} // namespace

Result<AlertSummary> compute_alerts(Db& db)
{
    AlertSummary summary;
    summary.too_much_cash = take(summary, has_too_much_cash(db));
    // Falling back to the default here does not set `failure`.
    summary.alert_days = get_setting_within(db, "alert_days", 0, 60).value_or(default_number("alert_days"));
    summary.credit = take(summary, load_credit_day_settings(db));
    summary.low_stock = take(summary, list_categories(db, false));
    summary.wallet = take(summary, load_wallet_config(db));
    summary.wallet_reminders = take(summary, list_wallet_reminders(db));
    summary.shared_phones = take(summary, find_customers_sharing_phone(db));
    std::erase_if(summary.low_stock, [](const Category& category) { return !is_stock_low(category); });
    add_layaways(db, summary);
    add_debtors(db, summary);
    return summary;
}

const AlertSummary* look_up_alerts(App& app)
{
    return look_up_in_background(app, compute_alerts);
}

std::size_t count_alerts(App& app)
{
    const AlertSummary* const summary = look_up_alerts(app);
    if (!summary)
        return 0;
    const std::size_t for_admins = summary->wallet_reminders.size() + summary->shared_phones.size();
    // Too much cash counts as one, like each entry of a list.
    return std::size_t{summary->too_much_cash} + summary->overdue_layaways.size() +
           summary->due_soon_layaways.size() + summary->debtors.size() + summary->low_stock.size() +
           (get_acting_user(app).is_admin() ? for_admins : 0);
}

} // namespace tendora
