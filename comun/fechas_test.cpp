/*
 * Tries the clock, the texts and the calendar at their edges: leap days, the turn of the year,
 * days before 1970 and both ends of the calendar. In the tables an empty optional means that the
 * text must be refused. One test fixes the clock, while the time zone test needs the real one and
 * so depends on FixedClock having given it back.
 */
#include "comun/fechas.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>
#include <limits>

namespace tendora {
namespace {

// The clock is shared by the whole process; the destructor restores it even if a test is left
// early. Do not nest two: the end of the inner one also ends the outer one.
struct FixedClock {
    explicit FixedClock(DateTime moment) { set_clock_for_tests(moment); }
    ~FixedClock() { set_clock_for_tests({}); }
};

TEST(Dates, ComeFromTheClock)
{
    const FixedClock clock({{2024, 2, 10}, 9, 5, 7});
    // The calls run while the table is built, with the clock already fixed. From 10 February, 30
    // days lead to 11 March because 2024 has a 29 February.
    const std::pair<std::string, std::string_view> cases[] = {
        {now_timestamp(), "2024-02-10 09:05:07"},
        {today_text(), "2024-02-10"},
        {file_timestamp(), "2024-02-10_090507"},
        {date_in_days(0), "2024-02-10"},
        {date_in_days(30), "2024-03-11"},
        {date_in_days(-41), "2023-12-31"},
        {date_in_days(std::numeric_limits<std::int64_t>::max()), "9999-12-31"},
        {date_in_days(std::numeric_limits<std::int64_t>::min()), "0000-01-01"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(text, expected);
}

TEST(Dates, FollowTheComputersTimeZone)
{
    const char* before = std::getenv("TZ");
    // A copy, since setenv may invalidate what getenv returned.
    const std::string kept = before ? before : "";
    // POSIX counts the offset westward, so "<-06>6" is six hours behind UTC; `hours` has the usual
    // sign.
    for (const auto& [zone, hours] : {std::pair{"<-06>6", -6}, std::pair{"<+09>-9", 9}}) {
        setenv("TZ", zone, 1);
        const DateTime now = local_now();
        // Local time less its offset is UTC: at -6, six hours are added. The clock may tick
        // between the two readings, hence the tolerance of 2 seconds.
        const std::int64_t seconds =
            days_from_epoch(now.date) * 86400 + now.hour * 3600 + now.minute * 60 + now.second - hours * 3600;
        EXPECT_NEAR(static_cast<double>(seconds), static_cast<double>(std::time(nullptr)), 2) << zone;
    }
    // A variable that was absent is removed, as an empty TZ would mean UTC instead of the
    // computer's zone.
    before ? setenv("TZ", kept.c_str(), 1) : unsetenv("TZ");
}

TEST(Dates, AreReadAsTyped)
{
    // The day comes first without exception: "5/13/2024" is refused, not swapped.
    const std::pair<std::string_view, std::optional<std::string>> cases[] = {
        {" 5/3/2024 ", "2024-03-05"},
        {"29/02/2024", "2024-02-29"},
        {"01/1/24", "0024-01-01"},
        {"29/02/2023", {}},
        {"31/02/2024", {}},
        {"2024-03-05", {}},
        {"05/03/2024x", {}},
        {"05/03/20245", {}},
        {"5/3/2024/", {}},
        {"5/13/2024", {}},
        {"0/1/2024", {}},
        {"-5/3/2024", {}},
        {"5/3/", {}},
        {"", {}},
    };
    for (const auto& [typed, stored] : cases)
        EXPECT_EQ(parse_display_date(typed), stored) << typed;
}

TEST(Dates, AreShownDayFirst)
{
    const struct {
        // "ñ" takes two bytes. In the last row it straddles the end of the time, so the date is
        // shown alone.
        std::string_view stored, day, moment;
    } cases[] = {
        {"2024-03-05 10:20:30", "05/03/2024", "05/03/2024 10:20"},
        {"2024-03-05", "05/03/2024", "05/03/2024"},
        {"2024-3-5", "2024-3-5", "2024-3-5"},
        {"", "", ""},
        {"202ñ-03-05", "202ñ-03-05", "202ñ-03-05"},
        {"2024-03-05 10:2ñ", "05/03/2024", "05/03/2024"},
    };
    for (const auto& [stored, day, moment] : cases) {
        EXPECT_EQ(day_text_to_display(stored), day);
        EXPECT_EQ(timestamp_to_display(stored), moment);
    }
    EXPECT_EQ(date_to_display({2024, 3, 5}), "05/03/2024");
    EXPECT_EQ(format_hour_range(0), "12 am a 1 am");
    EXPECT_EQ(format_hour_range(11), "11 am a 12 pm");
    EXPECT_EQ(format_hour_range(23), "11 pm a 12 am");
}

TEST(Dates, AreReadAsStored)
{
    const struct {
        std::string_view text;
        std::optional<Date> day;
        // Stricter than `day`: hour 24 spoils the moment but not the day.
        std::optional<DateTime> moment;
    } cases[] = {
        {"2024-02-29 23:59:59", Date{2024, 2, 29}, DateTime{{2024, 2, 29}, 23, 59, 59}},
        {"2024-02-29", Date{2024, 2, 29}, {}},
        {"2024-02-29 24:00:00", Date{2024, 2, 29}, {}},
        {"2023-02-29", {}, {}},
        {"2024-02-290", {}, {}},
        {"2024/02/29", {}, {}},
        {"", {}, {}},
    };
    for (const auto& [text, day, moment] : cases) {
        EXPECT_EQ(parse_stored_day(text), day) << text;
        EXPECT_EQ(parse_stored_timestamp(text), moment) << text;
    }
}

TEST(Dates, KnowTheCalendar)
{
    EXPECT_EQ(days_from_epoch({1970, 1, 1}), 0);
    EXPECT_EQ(date_from_days(days_from_epoch({2024, 12, 31}) + 1), (Date{2025, 1, 1}));
    EXPECT_EQ(date_from_days(-1), (Date{1969, 12, 31}));
    EXPECT_EQ(weekday({2026, 12, 26}), 5);
    // Three days before 1970-01-01, so a negative count must still give Monday.
    EXPECT_EQ(weekday({1969, 12, 29}), 0);
    // A century is a leap year only if 400 divides it, as it does 2000.
    EXPECT_EQ(days_in_month(1900, 2), 28);
    EXPECT_EQ(days_in_month(2000, 2), 29);
    EXPECT_EQ(days_in_month(2026, 11), 30);
}

} // namespace
} // namespace tendora
