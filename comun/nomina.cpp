/*
 * Works out wages, overtime, yearly benefits and tax estimates in whole cents. Amounts start from
 * the weekly wage of a PayProfile: the daily and hourly wages are rounded before bonus, premium or
 * overtime build on them, while a fortnight's pay is taken straight from the week. Fractions go
 * through share_of, which multiplies first so that divide_nearest rounds only once. Nothing here
 * keeps state, but get_period_start expects an end such as get_period_end gives.
 */
#include "comun/nomina.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace tendora {
namespace {

constexpr std::int64_t bonus_days = 15;

Cents share_of(Cents amount, std::int64_t parts, std::int64_t of)
{
    return divide_nearest(multiply_money(amount, parts), of);
}

/// Completed ones.
std::int64_t count_service_years(const PayProfile& profile, Date on)
{
    if (!profile.start_day || on < *profile.start_day)
        return 0;
    const Date start = *profile.start_day;
    // Someone who started on 29 February completes a year on 1 March of a common year, because 28
    // February still sorts before the 29th that such a year lacks.
    const bool anniversary_to_come = on < Date{on.year, start.month, start.day};
    return on.year - start.year - (anniversary_to_come ? 1 : 0);
}

std::int64_t vacation_days_after(std::int64_t years)
{
    // Years 0 and 1 both give 12 days and year 5 gives 20. From year 6 on, two more days come with
    // each five years: 6 to 10 give 22, 11 gives 24.
    return years <= 5 ? 10 + 2 * std::max<std::int64_t>(years, 1) : 22 + 2 * ((years - 6) / 5);
}

/// The whole income is taxed at the rate of its bracket.
std::int64_t resico_rate(Cents net)
{
    // The first limit that fits decides, so the limits must rise. Each includes its own amount: a
    // net of 2'500'000 gets rate 10, one cent more gets 11. Rates are in tenths of a percent.
    constexpr struct {
        Cents up_to;
        std::int64_t rate;
    } brackets[] = {{2'500'000, 10}, {5'000'000, 11}, {8'333'333, 15}, {20'833'333, 20}};
    for (const auto& bracket : brackets)
        if (net <= bracket.up_to)
            return bracket.rate;
    return 25;
}

} // namespace

std::int64_t divide_nearest(std::int64_t dividend, std::int64_t divisor)
{
    // For 11 / 7 the rest 4 is at least 7 - 4, so 1 becomes 2; for 10 / 7 the rest 3 is below 4
    // and 1 stays. Comparing with twice the rest could overflow for a large divisor.
    const std::int64_t rest = std::abs(dividend % divisor);
    // Taken from the dividend, since a quotient of 0 has lost the sign.
    const std::int64_t away_from_zero = dividend < 0 ? -1 : 1;
    return dividend / divisor + (rest >= divisor - rest ? away_from_zero : 0);
}

Cents get_minimum_daily_wage(int year)
{
    if (year <= 2025)
        return 27'880;
    return year == 2026 ? 31'504 : 34'812;
}

std::int64_t get_max_weekly_hours(int year)
{
    return 48 - 2 * (std::clamp(year, 2026, 2030) - 2026);
}

std::int64_t get_double_pay_cap_minutes(int year)
{
    return 60 * (9 + std::clamp(year, 2027, 2030) - 2027);
}

PayFrequency parse_pay_frequency(std::string_view text)
{
    for (const PayFrequency frequency : {PayFrequency::Daily, PayFrequency::Fortnightly})
        if (text == pay_frequency_text(frequency))
            return frequency;
    return PayFrequency::Weekly;
}

std::string_view pay_frequency_text(PayFrequency frequency)
{
    // Indexed by the enum's value, so the order must be that of PayFrequency.
    constexpr std::string_view texts[] = {"diaria", "semanal", "quincenal"};
    return texts[std::to_underlying(frequency)];
}

std::string_view pay_frequency_label(PayFrequency frequency)
{
    constexpr std::string_view labels[] = {"Cada día", "Cada semana", "Cada quincena"};
    return labels[std::to_underlying(frequency)];
}

Cents get_daily_wage(Cents weekly)
{
    return divide_nearest(weekly, 7);
}

Cents get_hourly_wage(Cents weekly, std::int64_t hours)
{
    // Zero hours count as one, which keeps the divisor above 0.
    return divide_nearest(weekly, std::max<std::int64_t>(hours, 1));
}

Cents get_period_pay(const PayProfile& profile)
{
    if (profile.frequency == PayFrequency::Daily)
        return get_daily_wage(profile.weekly);
    // 200'000 * 15 / 7 gives 428'571; fifteen days of the rounded 28'571 would give only 428'565.
    return profile.frequency == PayFrequency::Weekly ? profile.weekly : share_of(profile.weekly, 15, 7);
}

Date get_period_end(const PayProfile& profile, Date day)
{
    if (profile.frequency == PayFrequency::Daily)
        return day;
    // Adds the days left until pay day, none on that day itself. With Friday (4) as pay day, a
    // Wednesday (2) gets 2 and a Saturday (5) gets (4 - 5 + 7) % 7 = 6.
    if (profile.frequency == PayFrequency::Weekly)
        return add_days(day, (std::clamp(profile.pay_weekday, 0, 6) - weekday(day) + 7) % 7);
    return day.day <= 15 ? Date{day.year, day.month, 15} : get_last_day_of_month(day);
}

PayPeriod get_period_start(const PayProfile& profile, Date end)
{
    if (profile.frequency == PayFrequency::Daily)
        return {end, end};
    if (profile.frequency == PayFrequency::Weekly)
        return {add_days(end, -6), end};
    return {{end.year, end.month, end.day <= 15 ? 1 : 16}, end};
}

Date get_last_day_of_month(Date day)
{
    return {day.year, day.month, days_in_month(day.year, day.month)};
}

bool check_below_minimum_wage(const PayProfile& profile, int year)
{
    return profile.weekly > 0 && get_daily_wage(profile.weekly) < get_minimum_daily_wage(year);
}

OvertimePay compute_overtime_pay(const PayProfile& profile, std::int64_t minutes, int year)
{
    const std::int64_t worked = std::max<std::int64_t>(minutes, 0);
    const std::int64_t doubled = std::min(worked, get_double_pay_cap_minutes(year));
    const std::int64_t tripled = worked - doubled;
    // 540 double and 60 triple minutes count as 1'260 plain ones, which at 4'348 an hour make
    // 91'308. Only the triple part can grow without limit; the double part stops at the cap.
    const std::int64_t minutes_paid = add_money(2 * doubled, multiply_money(tripled, 3));
    return {.double_minutes = doubled,
            .triple_minutes = tripled,
            .amount = share_of(get_hourly_wage(profile.weekly, profile.hours), minutes_paid, 60),
            .over_cap = tripled > 0};
}

std::string format_minutes_as_hours(std::int64_t minutes)
{
    if (minutes % 60 == 0)
        return fmt::format("{} h", minutes / 60);
    return fmt::format("{}:{:02} h", minutes / 60, minutes % 60);
}

std::int64_t get_vacation_days(const PayProfile& profile, Date on)
{
    return vacation_days_after(count_service_years(profile, on));
}

Cents compute_vacation_premium(const PayProfile& profile, Date on)
{
    // A quarter of the days that the year of service now in progress will earn.
    return share_of(get_daily_wage(profile.weekly), vacation_days_after(count_service_years(profile, on) + 1), 4);
}

Cents compute_christmas_bonus(const PayProfile& profile, int year)
{
    year = std::clamp(year, 0, 9999);
    const Date first{year, 1, 1};
    const std::int64_t after_last = days_from_epoch({year, 12, 31}) + 1;
    // Counts the first day as well as 31 December: a start on 1 July 2026 leaves 184 of 365 days.
    // A start after the year gives 0 or less.
    const std::int64_t worked = after_last - days_from_epoch(std::max(first, profile.start_day.value_or(first)));
    if (worked <= 0)
        return 0;
    return share_of(get_daily_wage(profile.weekly), bonus_days * worked, after_last - days_from_epoch(first));
}

Cents compute_monthly_provision(const PayProfile& profile, Date on)
{
    const Cents full_bonus = multiply_money(get_daily_wage(profile.weekly), bonus_days);
    return divide_nearest(add_money(full_bonus, compute_vacation_premium(profile, on)), 12);
}

std::string describe_christmas_bonus(const PayProfile& profile, int year)
{
    const bool is_new = profile.start_day && profile.start_day->year == year;
    return is_new ? "15 días de sueldo, proporcional porque entró este año." : "15 días de sueldo.";
}

std::string describe_vacation_premium(const PayProfile& profile, Date on)
{
    return fmt::format(
        "Prima vacacional: 25 % de {} días de vacaciones. Los días de vacaciones se pagan con su sueldo normal.",
        get_vacation_days(profile, on));
}

Cents estimate_imss(const PayProfile& profile, Cents wages)
{
    return profile.imss ? share_of(wages, 25, 100) : 0;
}

Cents estimate_payroll_tax(Cents wages)
{
    return share_of(wages, 4, 100);
}

TaxEstimate estimate_tax(bool is_empresarial, Cents income)
{
    const Cents base = std::max<Cents>(income, 0);
    // The income includes 16 % of IVA, so 2'900'000 splits into 2'500'000 net and 400'000 IVA.
    // Taking the IVA as the difference makes the two add up to the base despite rounding.
    const Cents net = share_of(base, 100, 116);
    if (is_empresarial)
        return {.base = base, .iva = base - net};
    const std::int64_t rate = resico_rate(net);
    return {.isr = share_of(net, rate, 1000), .base = base, .iva = base - net, .rate = rate};
}

} // namespace tendora
