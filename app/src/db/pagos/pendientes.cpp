/*
 * Works out which wages are still unpaid and how much they come to. A profile yields the last days
 * of the periods that may be owed; each of these becomes a PeriodPay, base plus overtime, and is
 * dropped if the payroll already settles it. The same chain serves the list for all staff, the
 * totals per person and the sentence about somebody who leaves, which adds work that no list
 * counts yet. The totals rely on the list being sorted by end date.
 */
#include "db/pagos/pendientes.h"

#include "comun/codigos.h"
#include "db/pagos/asistencia.h"
#include "db/pagos/horas_extra.h"
#include "db/pagos/nomina.h"
#include "db/pagos/sueldos.h"

#include <fmt/format.h>

#include <algorithm>
#include <iterator>

namespace tendora {
namespace {

/// Who is paid by the day has the same weekly cap as everybody: what the days since Monday have used of it, on a
/// day whose own `minutes` pass it. Else 0.
Result<std::int64_t> count_earlier_minutes(Db& db, const PayProfile& profile, Id user_id, Date day,
                                           std::int64_t minutes)
{
    // For longer periods the caller already passes a whole week of minutes, so nothing earlier has
    // to be added.
    if (profile.frequency != PayFrequency::Daily || minutes < 1)
        return 0;
    const std::int64_t earlier = TRY(sum_overtime_minutes(db, user_id, monday_of(day), add_days(day, -1)));
    // With a cap of 540, 500 earlier minutes and 60 today make 560, so 500 comes back and today's
    // minutes are priced from the 501st on. With 400 earlier the sum is 460 and 0 comes back.
    return add_money(earlier, minutes) > get_double_pay_cap_minutes(day.year) ? earlier : 0;
}

/// All minutes count towards the cap. Those with a pay of their own take the place of the first, cheapest ones.
Result<void> add_overtime_of_week(Db& db, const PayProfile& profile, Date first, Date last, PeriodPay& pay)
{
    const std::int64_t minutes = TRY(sum_overtime_minutes(db, pay.user_id, first, last));
    // These minutes are also part of `minutes` above; here they are singled out because somebody
    // set their pay.
    const auto [agreed_minutes, agreed_pay] = TRY(db.row(
        "SELECT COALESCE(SUM(minutes),0), COALESCE(SUM(pay),0) FROM overtime"
        " WHERE user_id=?1 AND day>=?2 AND day<=?3 AND pay>0",
        [](const Row& row) { return std::pair(row.integer(0), row.integer(1)); }, pay.user_id, to_stored_day(first),
        to_stored_day(last)));
    const std::int64_t earlier = TRY(count_earlier_minutes(db, profile, pay.user_id, first, minutes));
    const OvertimePay by_law = compute_overtime_pay(profile, add_money(earlier, minutes), first.year);
    // With 600 minutes, 120 of them at an agreed pay, the law's pay for 600 less that for 120
    // leaves the price of minutes 121 to 600. Those beyond the cap thus keep their higher rate.
    // `earlier` is in both terms, so it cancels out and only shifts where the counting starts.
    const Cents replaced = compute_overtime_pay(profile, add_money(earlier, agreed_minutes), first.year).amount;
    pay.extra_pay = add_money(pay.extra_pay, add_money(agreed_pay, subtract_money(by_law.amount, replaced)));
    pay.extra_minutes = add_money(pay.extra_minutes, minutes);
    pay.over_cap = pay.over_cap || by_law.over_cap;
    return {};
}

// The base is that of the whole period, even if part of it is paid already; `already_paid` only
// reports an overlap, and is_settled decides what it means.
Result<PeriodPay> compute_pay(Db& db, Id user_id, const PayProfile& profile, Date end)
{
    const PayPeriod period = get_period_start(profile, end);
    PeriodPay pay{
        .period_from = to_stored_day(period.first),
        .period_to = to_stored_day(period.last),
        .user_id = user_id,
        .base = get_period_pay(profile),
        .below_minimum = check_below_minimum_wage(profile, local_today().year),
    };
    // A period's weeks begin with its first day, not on Mondays.
    const std::int64_t last_day = days_from_epoch(end);
    // A period from the 1st to the 15th gives 1 to 7, 8 to 14 and the 15th alone. Each stretch is
    // measured against the cap by itself, and the minimum keeps the last one from running past the
    // period.
    for (std::int64_t day = days_from_epoch(period.first); day <= last_day; day += 7)
        TRY(add_overtime_of_week(db, profile, date_from_days(day), date_from_days(std::min(day + 6, last_day)),
                                 pay));
    pay.already_paid = TRY(is_any_day_paid(db, user_id, PayrollKind::wage, pay.period_from, pay.period_to));
    return pay;
}

/// Whether nothing of it is left to pay. After a change of the pay rule, paid periods and new ones overlap.
YesOrNo is_settled(Db& db, const PeriodPay& pay)
{
    // Without a single paid day the payroll need not be searched.
    if (!pay.already_paid)
        return false;
    // Payments come in order of their start and push this day forward. For a period from the 4th
    // to the 10th, payments of 1 to 6 and 7 to 12 move it from the 4th to the 7th and then to the
    // 13th, past the end, so it is settled. A payment that starts after `unpaid` leaves a gap and
    // moves nothing. Days are compared as text.
    std::string unpaid = pay.period_from; // the first day that may be
    bool is_its_end_paid = false;
    TRY(db.each_row(
        "SELECT period_from, period_to FROM payroll WHERE user_id=?1 AND kind='sueldo' AND period_to>=?2"
        " ORDER BY period_from",
        [&](const Row& row) {
            const std::string last = row.text(1);
            // A payment with the same last day settles the period whatever day it began on.
            is_its_end_paid = is_its_end_paid || last == pay.period_to;
            if (const auto day = parse_stored_day(last); day && row.text(0) <= unpaid && last >= unpaid)
                unpaid = to_stored_day(add_days(*day, 1));
        },
        pay.user_id, pay.period_from));
    return is_its_end_paid || unpaid > pay.period_to;
}

Result<std::vector<Date>> list_days_worked(Db& db, Id user_id, Date today)
{
    std::vector<Date> days;
    TRY(db.each_row(
        "SELECT day FROM attendance WHERE user_id=?1 AND worked=1 AND payroll_id IS NULL AND day>=?2 AND day<=?3"
        " ORDER BY day",
        [&](const Row& row) {
            // A day that can't be parsed is left out instead of failing the whole list.
            if (const auto day = parse_stored_day(row.text(0)))
                days.push_back(*day);
        },
        user_id, to_stored_day(add_days(today, -days_owed_by_the_day)), to_stored_day(today)));
    return days;
}

// False without a first day. A period that ends on the first day itself still counts.
bool ended_before_first_day(const PayProfile& profile, const PayPeriod& period)
{
    return profile.start_day && period.last < *profile.start_day;
}

Result<bool> may_be_owed_previous(Db& db, Id user_id, const PayProfile& profile, const PayPeriod& previous)
{
    // A first day inside or after the previous period decides by itself: the period is owed unless
    // it ended before that day. With an older first day, or none, an earlier wage payment has to
    // show that this person was already on the payroll.
    if (profile.start_day && *profile.start_day >= previous.first)
        return !ended_before_first_day(profile, previous);
    // Nobody is owed anything for the time before the first wage, which may still be to come.
    return db.value<bool>(
        "SELECT EXISTS(SELECT 1 FROM payroll WHERE user_id=?1 AND kind='sueldo' AND period_to<=?2)", user_id,
        to_stored_day(previous.last));
}

/// The last days of the periods for which this person may be owed.
Result<std::vector<Date>> list_period_ends(Db& db, Id user_id, const PayProfile& profile, Date today)
{
    if (profile.frequency == PayFrequency::Daily)
        return list_days_worked(db, user_id, today);

    const PayPeriod present = get_period_start(profile, get_period_end(profile, today));
    // The day before the present period lies in the previous one, whatever the length of either.
    const PayPeriod previous = get_period_start(profile, add_days(present.first, -1));
    std::vector<Date> ends;
    if (TRY(may_be_owed_previous(db, user_id, profile, previous)))
        ends.push_back(previous.last);
    // On the 10th, a period that ends on the 17th is listed and one that ends on the 18th is not.
    if (present.last <= add_days(today, 7) && !ended_before_first_day(profile, present))
        ends.push_back(present.last);
    return ends;
}

Result<std::vector<PendingPay>> list_pays_of(Db& db, const User& user, const PayProfile& profile, Date today)
{
    const auto ends = TRY(list_period_ends(db, user.id, profile, today));
    std::vector<PendingPay> pending;
    // A period paid only in part stays listed, with its whole pay and `already_paid` set.
    for (const Date end : ends)
        if (PeriodPay pay = TRY(compute_pay(db, user.id, profile, end)); !TRY(is_settled(db, pay)))
            pending.push_back({std::move(pay), user.name, user.id, end});
    return pending;
}

/// Since when somebody who leaves may have worked for what no list counts: in a period that she will not work to
/// its end or, by the day, on days for which nobody has noted yet who was there.
Result<std::optional<Date>> find_uncounted_work(Db& db, Id user_id, const PayProfile& profile, Date today)
{
    if (profile.frequency == PayFrequency::Daily) {
        const auto days = TRY(list_unrecorded_shift_days(db, add_days(today, 1)));
        for (const Date day : days)
            if (profile.start_day.value_or(day) <= day && !TRY(compute_pay(db, user_id, profile, day)).already_paid)
                return day;
        return std::nullopt;
    }
    const PayPeriod present = get_period_start(profile, get_period_end(profile, today));
    // Somebody who started in the middle of the period has nothing to claim for its first days.
    const Date since = std::max(present.first, profile.start_day.value_or(present.first));
    // A period that ends today or earlier is complete and left to the list of pending pays; a
    // first day still to come means no work yet.
    if (present.last <= today || since > today)
        return std::nullopt;
    // Computed for the whole period, then narrowed to the days up to today, so that is_settled
    // asks only whether those are covered. The dates must be replaced before that call.
    PeriodPay so_far = TRY(compute_pay(db, user_id, profile, present.last));
    so_far.period_from = to_stored_day(since);
    so_far.period_to = to_stored_day(today);
    if (TRY(is_settled(db, so_far)))
        return std::nullopt;
    return since;
}

/// Empty when there are none.
Result<std::string> describe_unpaid_wages(Db& db, Id user_id, Date today)
{
    const PayProfileRow row = TRY(get_pay_profile(db, user_id));
    if (row.weekly < 1)
        return std::string();
    const PayProfile profile = to_pay_profile(row);
    // Only the id is filled in, since the name merely travels into the result and is not read
    // here.
    const auto pending = TRY(list_pays_of(db, {.id = user_id}, profile, today));
    Cents owed = 0;
    // The present period may be listed a week before its end. Its full wage is not owed to
    // somebody who leaves now, so it is skipped here and find_uncounted_work names its days
    // instead.
    for (const PendingPay& due : pending)
        if (due.period_end <= today)
            owed = add_money(owed, due.pay.total());

    const auto since = TRY(find_uncounted_work(db, user_id, profile, today));
    const std::string rest = since ? "lo que haya trabajado desde el " + date_to_display(*since) : "";
    if (owed < 1)
        return rest.empty() ? rest : fmt::format("Se le debe {}.", rest);
    return fmt::format("Se le deben {} de sueldo{}{}.", format_money(owed), rest.empty() ? "" : " y ", rest);
}

} // namespace

Result<PeriodPay> compute_period_pay(Db& db, Id user_id, Date end)
{
    const PayProfileRow row = TRY(get_pay_profile(db, user_id));
    return compute_pay(db, user_id, to_pay_profile(row), end);
}

Result<std::vector<PendingPay>> list_pending_pays(Db& db, Date today)
{
    const auto staff = TRY(list_paid_staff(db));
    std::vector<PendingPay> pending;
    for (const auto& [user, row] : staff) {
        auto pays = TRY(list_pays_of(db, user, to_pay_profile(row), today));
        std::ranges::move(pays, std::back_inserter(pending));
    }
    // Stable, so that people whose periods end on the same day keep the order of the staff list.
    std::ranges::stable_sort(pending, {}, &PendingPay::period_end);
    return pending;
}

Result<std::vector<PendingPaySummary>> summarize_pending_pays(Db& db, Date today)
{
    const auto pending = TRY(list_pending_pays(db, today));
    std::vector<PendingPaySummary> debts;
    for (const PendingPay& due : pending) {
        // The list is sorted by end, so every later one ends today or afterwards too.
        if (due.period_end >= today)
            break;
        auto debt = std::ranges::find(debts, due.user_id, &PendingPaySummary::user_id);
        // The first debt met for a person is the oldest, which makes its end the earliest. The
        // iterator is taken anew because inserting may move the elements.
        if (debt == debts.end())
            debt = debts.insert(debt, {.user_id = due.user_id, .earliest_end = due.period_end});
        debt->total = add_money(debt->total, due.pay.total());
        ++debt->periods;
    }
    std::ranges::stable_sort(debts, std::greater{}, &PendingPaySummary::total);
    return debts;
}

std::string name_unpaid_wages(Db& db, Id leaving, const std::string& answer)
{
    // A failure to work out the debt does not fail the answer: its message takes the place of the
    // debt, before `answer`.
    const Result<std::string> debt = describe_unpaid_wages(db, leaving, local_today());
    const std::string text = debt ? *debt : display_app_error(debt.error());
    return text.empty() ? answer : text + " " + answer;
}

} // namespace tendora
