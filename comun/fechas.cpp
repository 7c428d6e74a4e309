/*
 * Reads the clock, converts dates between stored and shown text, and calculates with the calendar.
 * What depends on the present goes through local_now, so replacing the clock moves today, now and
 * file names together. Arithmetic turns a Date into a count of days from 1970-01-01, moves it, and
 * turns it back into a Date between the years 0 and 9999. Parsing gives nothing for a day that
 * does not exist, while the functions that show stored text return it unchanged when it cannot be
 * cut.
 */
#include "comun/fechas.h"

#include "comun/texto.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <charconv>
#include <chrono>
#include <ctime>
#include <limits>

namespace tendora {
namespace {

constexpr std::int64_t seconds_a_day = 24 * 60 * 60;

// Means that no clock is set. No moment between the years 0 and 9999 comes near this number, so it
// cannot be mistaken for one.
constexpr std::int64_t real_clock = std::numeric_limits<std::int64_t>::min();
std::atomic<std::int64_t> replaced_clock = real_clock; // or local seconds since 1970

// Counts local time as if each day had 86,400 seconds; no time zone takes part, and from_seconds
// undoes it exactly.
std::int64_t to_seconds(const DateTime& moment)
{
    return days_from_epoch(moment.date) * seconds_a_day + moment.hour * 3600 + moment.minute * 60 + moment.second;
}

DateTime from_seconds(std::int64_t seconds)
{
    // `%` keeps the sign, so a day is added and the remainder taken again: -1 gives 86399, and the
    // date below becomes day -1, 1969-12-31 at 23:59:59.
    const std::int64_t in_the_day = (seconds % seconds_a_day + seconds_a_day) % seconds_a_day;
    const auto rest = static_cast<int>(in_the_day);
    return {date_from_days((seconds - in_the_day) / seconds_a_day), rest / 3600, rest / 60 % 60, rest % 60};
}

/// Digits only, at least one and at most `most`.
std::optional<int> read_number(std::string_view text, std::size_t most)
{
    // from_chars alone would accept "-5" and stop without complaint at the "x" of "5x".
    if (text.empty() || text.size() > most ||
        !std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; }))
        return std::nullopt;
    int number = 0;
    // Its error needs no check: there are only digits here, and callers allow at most four, which
    // fit an int.
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

std::optional<Date> make_real_date(std::optional<int> year, std::optional<int> month, std::optional<int> day)
{
    // The order matters: missing parts are ruled out before they are dereferenced, and the month
    // before days_in_month is asked.
    if (!year || !month || !day || *month < 1 || *month > 12 || *day < 1 || *day > days_in_month(*year, *month))
        return std::nullopt;
    return Date{*year, *month, *day};
}

/// Whether `text` can be cut there without splitting a character.
bool can_cut(std::string_view text, std::size_t at)
{
    // In UTF-8 the bytes after a character's first look like 10xxxxxx. `at` must not lie beyond
    // the end.
    return at == text.size() || (static_cast<unsigned char>(text[at]) & 0xc0) != 0x80;
}

/// "12 am" for 0
std::string format_hour_12h(int hour)
{
    const int shown = hour % 12 == 0 ? 12 : hour % 12;
    return fmt::format("{} {}", shown, hour < 12 ? "am" : "pm");
}

} // namespace

DateTime local_now()
{
    if (const std::int64_t seconds = replaced_clock.load(); seconds != real_clock)
        return from_seconds(seconds);
    tzset(); // the computer's time zone may have been changed since
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    // Unlike localtime, localtime_r need not look at the time zone again by itself, hence tzset
    // first.
    localtime_r(&now, &local);
    return {{local.tm_year + 1900, local.tm_mon + 1, local.tm_mday}, local.tm_hour, local.tm_min, local.tm_sec};
}

Date local_today()
{
    return local_now().date;
}

std::string now_timestamp()
{
    return to_stored_timestamp(local_now());
}

std::string today_text()
{
    return to_stored_day(local_today());
}

std::string date_in_days(std::int64_t days)
{
    return to_stored_day(add_days(local_today(), days));
}

std::string file_timestamp()
{
    // Read once, so that the date and the time cannot fall on different sides of midnight.
    const DateTime now = local_now();
    return fmt::format("{}_{:02}{:02}{:02}", to_stored_day(now.date), now.hour, now.minute, now.second);
}

std::string to_stored_day(Date date)
{
    return fmt::format("{:04}-{:02}-{:02}", date.year, date.month, date.day);
}

std::string to_stored_timestamp(const DateTime& moment)
{
    const Date& date = moment.date;
    return fmt::format("{:04}-{:02}-{:02} {:02}:{:02}:{:02}", date.year, date.month, date.day, moment.hour,
                       moment.minute, moment.second);
}

std::string end_of_day(std::string_view stored_day)
{
    // Meant for a bare day, which is not checked. As stored timestamps sort as text, this is an
    // inclusive upper limit for that day.
    return fmt::format("{} 23:59:59", stored_day);
}

std::optional<Date> parse_stored_day(std::string_view text)
{
    // What follows the blank is not looked at: "2024-02-29 24:00:00" still yields its day.
    if (text.size() > 10 && text[10] == ' ')
        text = text.substr(0, 10);
    if (text.size() != 10 || text[4] != '-' || text[7] != '-')
        return std::nullopt;
    return make_real_date(read_number(text.substr(0, 4), 4), read_number(text.substr(5, 2), 2),
                          read_number(text.substr(8, 2), 2));
}

Result<Date> require_stored_day(std::string_view text)
{
    const auto date = parse_stored_day(text);
    if (!date)
        return invalid("La fecha no es válida.");
    return *date;
}

std::optional<DateTime> parse_stored_timestamp(std::string_view text)
{
    const auto date = parse_stored_day(text);
    // A date read from 19 characters also proves the blank at position 10, so only the colons are
    // left to check.
    if (!date || text.size() != 19 || text[13] != ':' || text[16] != ':')
        return std::nullopt;
    const auto hour = read_number(text.substr(11, 2), 2);
    const auto minute = read_number(text.substr(14, 2), 2);
    const auto second = read_number(text.substr(17, 2), 2);
    if (!hour || !minute || !second || *hour > 23 || *minute > 59 || *second > 59)
        return std::nullopt;
    return DateTime{*date, *hour, *minute, *second};
}

std::optional<std::string> parse_display_date(std::string_view text)
{
    const auto parts = split(trim(text), '/');
    if (parts.size() != 3)
        return std::nullopt;
    // The year is taken literally: "01/1/24" is stored as 0024-01-01.
    const auto date = make_real_date(read_number(parts[2], 4), read_number(parts[1], 2), read_number(parts[0], 2));
    if (!date)
        return std::nullopt;
    return to_stored_day(*date);
}

std::string date_to_display(Date date)
{
    return fmt::format("{:02}/{:02}/{:04}", date.day, date.month, date.year);
}

std::string day_text_to_display(std::string_view stored)
{
    // The edges of year, month and day in bytes. In "202ñ-03-05" position 4 falls inside the "ñ",
    // so the text is returned as it came.
    const auto cuts = {4, 5, 7, 8, 10};
    if (stored.size() < 10 || !std::ranges::all_of(cuts, [&](int at) { return can_cut(stored, at); }))
        return std::string(stored);
    std::string shown;
    shown.append(stored, 8, 2).append(1, '/').append(stored, 5, 2).append(1, '/').append(stored, 0, 4);
    return shown;
}

std::string_view time_of_day(std::string_view stored)
{
    const bool has_time = stored.size() >= 16 && can_cut(stored, 11) && can_cut(stored, 16);
    // A view into `stored`, valid as long as that text is.
    return has_time ? stored.substr(11, 5) : "";
}

std::string timestamp_to_display(std::string_view stored)
{
    std::string shown = day_text_to_display(stored);
    if (const std::string_view time = time_of_day(stored); !time.empty())
        shown.append(1, ' ').append(time);
    return shown;
}

std::string format_hour_range(int hour)
{
    return fmt::format("{} a {}", format_hour_12h(hour), format_hour_12h((hour + 1) % 24));
}

std::int64_t days_from_epoch(Date date)
{
    using namespace std::chrono;
    // `day` needs its full name below, because the variable being declared already hides the type.
    const year_month_day day{year(date.year), month(static_cast<unsigned>(date.month)),
                             std::chrono::day(static_cast<unsigned>(date.day))};
    return sys_days(day).time_since_epoch().count();
}

Date date_from_days(std::int64_t days)
{
    using namespace std::chrono;
    static const std::int64_t first = days_from_epoch({0, 1, 1});
    static const std::int64_t last = days_from_epoch({9999, 12, 31});
    // Stopping at both ends keeps the year within the four digits that let stored dates sort as
    // text.
    const year_month_day day{sys_days(std::chrono::days(std::clamp(days, first, last)))};
    return {static_cast<int>(day.year()), static_cast<int>(static_cast<unsigned>(day.month())),
            static_cast<int>(static_cast<unsigned>(day.day()))};
}

Date add_days(Date date, std::int64_t days)
{
    // Whoever counts further than this arrives at the calendar's end anyway.
    constexpr std::int64_t most = 10'000 * 366;
    // 3,660,000 days exceed the whole calendar, so the limit changes no result and the sum cannot
    // overflow.
    return date_from_days(days_from_epoch(date) + std::clamp(days, -most, most));
}

// Expects a month from 1 to 12; any other would get 31 days.
int days_in_month(int year, int month)
{
    if (month == 2)
        return std::chrono::year(year).is_leap() ? 29 : 28;
    return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : 31;
}

int weekday(Date date)
{
    const std::chrono::sys_days day{std::chrono::days(days_from_epoch(date))};
    // The ISO number runs from 1 for Monday to 7 for Sunday.
    return static_cast<int>(std::chrono::weekday(day).iso_encoding()) - 1;
}

Date monday_of(Date date)
{
    // Saturday 2026-12-26 is weekday 5, which leads back to the 21st.
    return add_days(date, -weekday(date));
}

std::string_view weekday_name(int weekday)
{
    constexpr std::string_view names[] = {"lunes", "martes", "miércoles", "jueves", "viernes", "sábado", "domingo"};
    // Numbers outside the week get the nearest name instead of reading past the table.
    return names[std::clamp(weekday, 0, 6)];
}

std::string_view month_name(int month)
{
    constexpr std::string_view names[] = {"enero", "febrero", "marzo",      "abril",   "mayo",      "junio",
                                          "julio", "agosto",  "septiembre", "octubre", "noviembre", "diciembre"};
    return names[std::clamp(month, 1, 12) - 1];
}

std::string describe_day(Date date)
{
    return fmt::format("{} {} de {}", weekday_name(weekday(date)), date.day, month_name(date.month));
}

void set_clock_for_tests(std::optional<DateTime> moment)
{
    // A single number is replaced in one atomic step, so other threads never see half of a new
    // moment.
    replaced_clock = moment ? to_seconds(*moment) : real_clock;
}

} // namespace tendora
