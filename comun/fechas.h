/// Dates and times: the two stored forms (which sort as text), the shown ones, and a calendar that knows real days.
#pragma once

#include "comun/error.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace tendora {

struct Date {
    int year = 1970;
    int month = 1;
    int day = 1;

    auto operator<=>(const Date&) const = default;
};

struct DateTime {
    Date date;
    int hour = 0;
    int minute = 0;
    int second = 0;

    auto operator<=>(const DateTime&) const = default;
};

DateTime local_now();
Date local_today();
std::string now_timestamp();                 ///< "2026-12-26 09:41:00"
std::string today_text();                    ///< "2026-12-26"
std::string date_in_days(std::int64_t days); ///< today plus that many days, in the stored form
std::string file_timestamp();                ///< "2026-12-26_094100", for the names of copies

std::string to_stored_day(Date date);
std::string to_stored_timestamp(const DateTime& moment);
std::string end_of_day(std::string_view stored_day);         ///< the stored timestamp of its last second
std::optional<Date> parse_stored_day(std::string_view text); ///< also of a stored timestamp
Result<Date> require_stored_day(std::string_view text);      ///< the same, or "La fecha no es válida."
std::optional<DateTime> parse_stored_timestamp(std::string_view text);

std::optional<std::string> parse_display_date(std::string_view text); ///< "5/3/2026" to the stored form
std::string date_to_display(Date date);                               ///< "26/12/2026"
std::string day_text_to_display(std::string_view stored);
std::string_view time_of_day(std::string_view stored);     ///< "09:41" of a stored timestamp, else ""
std::string timestamp_to_display(std::string_view stored); ///< "26/12/2026 09:41"
std::string format_hour_range(int hour);                   ///< "11 am a 12 pm" for 11

std::int64_t days_from_epoch(Date date);
Date date_from_days(std::int64_t days);
Date add_days(Date date, std::int64_t days); ///< stops at the calendar's ends
int days_in_month(int year, int month);
int weekday(Date date); ///< 0 is Monday
Date monday_of(Date date);

std::string_view weekday_name(int weekday); ///< "lunes" for 0
std::string_view month_name(int month);     ///< "enero" for 1
std::string describe_day(Date date);        ///< "viernes 9 de enero"

/// Replaces the clock until the next call with nothing: for tests, and for pictures that must always look alike.
void set_clock_for_tests(std::optional<DateTime> moment);

} // namespace tendora
