/// The labour and tax rules: what a period, an hour of overtime and a year of service are worth. No clock and no
/// store: whoever asks names the day or the year.
#pragma once

#include "comun/dinero.h"
#include "comun/fechas.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace tendora {

/// An exact half goes away from zero. `divisor` is above 0.
std::int64_t divide_nearest(std::int64_t dividend, std::int64_t divisor);

// -- what the law sets for each year; after 2030, as in 2030

Cents get_minimum_daily_wage(int year);
std::int64_t get_max_weekly_hours(int year);
std::int64_t get_double_pay_cap_minutes(int year); ///< of a week; overtime beyond it is paid threefold

// -- wages and their periods

enum class PayFrequency { Daily, Weekly, Fortnightly };

PayFrequency parse_pay_frequency(std::string_view text);      ///< "diaria", "quincenal"; any other text is weekly
std::string_view pay_frequency_text(PayFrequency frequency);  ///< as stored
std::string_view pay_frequency_label(PayFrequency frequency); ///< "Cada semana"

struct PayProfile {
    Cents weekly = 0;
    std::int64_t hours = 46; ///< of a normal week
    int pay_weekday = 4;     ///< 0 is Monday
    std::optional<Date> start_day;
    PayFrequency frequency = PayFrequency::Weekly;
    bool imss = false;
};

struct PayPeriod {
    Date first;
    Date last;

    bool operator==(const PayPeriod&) const = default;
};

Cents get_daily_wage(Cents weekly); ///< the day of rest is paid too
Cents get_hourly_wage(Cents weekly, std::int64_t hours);
Cents get_period_pay(const PayProfile& profile);
Date get_period_end(const PayProfile& profile, Date day); ///< of the period that holds `day`
PayPeriod get_period_start(const PayProfile& profile, Date end);
Date get_last_day_of_month(Date day);
bool check_below_minimum_wage(const PayProfile& profile, int year); ///< never without a wage

// -- overtime

struct OvertimePay {
    std::int64_t double_minutes = 0;
    std::int64_t triple_minutes = 0;
    Cents amount = 0;
    bool over_cap = false;

    bool operator==(const OvertimePay&) const = default;
};

/// `minutes` are those of one week.
OvertimePay compute_overtime_pay(const PayProfile& profile, std::int64_t minutes, int year);

std::string format_minutes_as_hours(std::int64_t minutes); ///< "2 h", "0:05 h"

// -- what a year of work earns

std::int64_t get_vacation_days(const PayProfile& profile, Date on);
Cents compute_vacation_premium(const PayProfile& profile, Date on);
Cents compute_christmas_bonus(const PayProfile& profile, int year);
Cents compute_monthly_provision(const PayProfile& profile, Date on); ///< to set aside for bonus and premium

// How each of the two came about, for whoever pays it.
std::string describe_christmas_bonus(const PayProfile& profile, int year);
std::string describe_vacation_premium(const PayProfile& profile, Date on);

// -- rough estimates; the accountant has the last word

struct TaxEstimate {
    std::optional<Cents> isr; ///< none under the business regime
    Cents base = 0;           ///< IVA included, never below 0
    Cents iva = 0;
    std::int64_t rate = 0; ///< of the ISR, in tenths of a percent

    bool operator==(const TaxEstimate&) const = default;
};

Cents estimate_imss(const PayProfile& profile, Cents wages);
Cents estimate_payroll_tax(Cents wages);
TaxEstimate estimate_tax(bool is_empresarial, Cents income);

} // namespace tendora
