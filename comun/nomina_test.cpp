/*
 * Holds the pay rules to exact cents and days, largely through tables whose rows sit on both sides
 * of a limit or an anniversary. The three shared profiles differ only in how often they are paid,
 * and since() makes weekly ones with a start day. These all earn 200'000 a week, which comes to
 * 28'571 a day and, with the default 46 hours, 4'348 an hour.
 */
#include "comun/nomina.h"

#include <gtest/gtest.h>

#include <limits>

namespace tendora {
namespace {

const PayProfile weekly{.weekly = 200'000};
const PayProfile daily{.weekly = 200'000, .frequency = PayFrequency::Daily};
const PayProfile fortnightly{.weekly = 200'000, .frequency = PayFrequency::Fortnightly};

PayProfile since(Date start)
{
    return {.weekly = 200'000, .start_day = start};
}

TEST(Nomina, HalvesGoAwayFromZero)
{
    // 514'278 / 12 is 42'856.5, an exact half, so both signs move away from zero.
    EXPECT_EQ(divide_nearest(514'278, 12), 42'857);
    EXPECT_EQ(divide_nearest(-514'278, 12), -42'857);
    EXPECT_EQ(divide_nearest(10, 7), 1);
    EXPECT_EQ(divide_nearest(11, 7), 2);
    // The largest value is odd, so this is an exact half too, and rounding it must not overflow on
    // the way.
    EXPECT_EQ(divide_nearest(std::numeric_limits<Cents>::max(), 2), Cents{1} << 62);
}

TEST(Nomina, TheLawOfEachYear)
{
    // The weekly hours start to fall in 2027, while the cap on double pay stays at 540 minutes
    // that year and grows by 60 a year from 2028 to 2030.
    const struct {
        int year;
        Cents minimum;
        std::int64_t hours, cap;
    } years[] = {{1990, 27'880, 48, 540}, {2025, 27'880, 48, 540}, {2026, 31'504, 48, 540},
                 {2027, 34'812, 46, 540}, {2028, 34'812, 44, 600}, {2029, 34'812, 42, 660},
                 {2030, 34'812, 40, 720}, {2099, 34'812, 40, 720}};
    for (const auto& law : years) {
        EXPECT_EQ(get_minimum_daily_wage(law.year), law.minimum) << law.year;
        EXPECT_EQ(get_max_weekly_hours(law.year), law.hours) << law.year;
        EXPECT_EQ(get_double_pay_cap_minutes(law.year), law.cap) << law.year;
    }
    EXPECT_TRUE(check_below_minimum_wage(weekly, 2026));
    // Exactly the minimum is not below it, and a profile without a wage is not reported.
    EXPECT_FALSE(check_below_minimum_wage({.weekly = 7 * 31'504}, 2026));
    EXPECT_FALSE(check_below_minimum_wage({}, 2026));
}

TEST(Nomina, PeriodsAndTheirPay)
{
    // With the default pay day a week runs from Saturday to Friday: Friday the 6th closes one and
    // Saturday the 7th opens the next. The fortnights cover the 15th, a 29 February and a month of
    // 31 days.
    const struct {
        PayProfile profile;
        Date day;
        PayPeriod period;
        Cents pay;
    } cases[] = {
        {daily, {2026, 3, 4}, {{2026, 3, 4}, {2026, 3, 4}}, 28'571},
        {weekly, {2026, 3, 4}, {{2026, 2, 28}, {2026, 3, 6}}, 200'000},
        {weekly, {2026, 3, 6}, {{2026, 2, 28}, {2026, 3, 6}}, 200'000},
        {weekly, {2026, 3, 7}, {{2026, 3, 7}, {2026, 3, 13}}, 200'000},
        {fortnightly, {2026, 2, 15}, {{2026, 2, 1}, {2026, 2, 15}}, 428'571},
        {fortnightly, {2028, 2, 16}, {{2028, 2, 16}, {2028, 2, 29}}, 428'571},
        {fortnightly, {2026, 12, 20}, {{2026, 12, 16}, {2026, 12, 31}}, 428'571},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(get_period_start(c.profile, get_period_end(c.profile, c.day)), c.period) << to_stored_day(c.day);
        EXPECT_EQ(get_period_pay(c.profile), c.pay);
    }
}

TEST(Nomina, OvertimeIsDoubleUpToTheCapAndTripleBeyond)
{
    EXPECT_EQ(compute_overtime_pay(weekly, 300, 2026), (OvertimePay{300, 0, 43'480, false}));
    EXPECT_EQ(compute_overtime_pay(weekly, 600, 2026), (OvertimePay{540, 60, 91'308, true}));
    // The same 600 minutes all stay double in 2028, whose cap is 600: 1'200 plain minutes at 4'348
    // an hour.
    EXPECT_EQ(compute_overtime_pay(weekly, 600, 2028), (OvertimePay{600, 0, 86'960, false}));
    EXPECT_EQ(compute_overtime_pay(weekly, -5, 2026), OvertimePay{});
    // Tripled, this many minutes no longer fit in 64 bits; the amount must not wrap round to a
    // negative one.
    EXPECT_GT(compute_overtime_pay(weekly, std::numeric_limits<std::int64_t>::max(), 2026).amount, 0);
    EXPECT_EQ(format_minutes_as_hours(1440), "24 h");
    EXPECT_EQ(format_minutes_as_hours(5), "0:05 h");
}

TEST(Nomina, WhatYearsOfServiceEarn)
{
    // Days follow the completed years, the premium follows the year in progress. On 9 March 2026
    // five completed years give 20 days, while the sixth already sets the premium: 28'571 * 22 / 4
    // = 157'140.5, rounded up.
    const struct {
        PayProfile profile;
        Date on;
        std::int64_t days;
        Cents premium;
    } cases[] = {
        {weekly, {2026, 3, 9}, 12, 85'713},
        {since({2027, 1, 1}), {2026, 3, 9}, 12, 85'713},
        {since({2024, 2, 29}), {2025, 2, 28}, 12, 85'713},
        {since({2024, 2, 29}), {2025, 3, 1}, 12, 99'999},
        {since({2020, 3, 10}), {2026, 3, 9}, 20, 157'141},
        {since({2020, 3, 10}), {2026, 3, 10}, 22, 157'141},
        {since({2020, 3, 10}), {2030, 3, 10}, 22, 171'426},
        {since({2020, 3, 10}), {2031, 3, 10}, 24, 171'426},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(get_vacation_days(c.profile, c.on), c.days) << to_stored_day(c.on);
        EXPECT_EQ(compute_vacation_premium(c.profile, c.on), c.premium) << to_stored_day(c.on);
    }
    EXPECT_EQ(compute_christmas_bonus(since({2020, 7, 1}), 2026), 428'565);
    // 184 of 365 days: 428'565 * 184 / 365 is 216'043.7.
    EXPECT_EQ(compute_christmas_bonus(since({2026, 7, 1}), 2026), 216'044);
    EXPECT_EQ(compute_christmas_bonus(since({2027, 1, 1}), 2026), 0);
    EXPECT_EQ(compute_monthly_provision(weekly, {2026, 3, 31}), 42'857);
}

TEST(Nomina, Estimates)
{
    EXPECT_EQ(estimate_imss({.imss = true}, 428'571), 107'143);
    EXPECT_EQ(estimate_imss({}, 428'571), 0);
    EXPECT_EQ(estimate_payroll_tax(428'571), 17'143);
    EXPECT_EQ(estimate_tax(false, 2'900'000), (TaxEstimate{25'000, 2'900'000, 400'000, 10}));
    // The net of 2'586'207 is taxed whole at 1.1 %, not only the part above 2'500'000.
    EXPECT_EQ(estimate_tax(false, 3'000'000), (TaxEstimate{28'448, 3'000'000, 413'793, 11}));
    EXPECT_EQ(estimate_tax(false, 10'000'000), (TaxEstimate{172'414, 10'000'000, 1'379'310, 20}));
    EXPECT_EQ(estimate_tax(false, -500), (TaxEstimate{0, 0, 0, 10}));
    EXPECT_EQ(estimate_tax(true, 1'160'000), (TaxEstimate{std::nullopt, 1'160'000, 160'000, 0}));
}

} // namespace
} // namespace tendora
