/*
 * Pins down how amounts are read, shown and calculated as whole cents in 64 bits. Most tests walk
 * a table in which one input goes with the results of one or more functions, so that a row shows
 * where strict and lenient reading, or two ways of rounding, part. An empty optional means that
 * the text must be refused. The last two tests reach the ends of the 64-bit range, where a result
 * must stop instead of wrapping around.
 */
#include "comun/dinero.h"

#include <gtest/gtest.h>

#include <limits>

namespace tendora {
namespace {

// Has no positive counterpart in 64 bits, so code that merely negates an amount fails on it.
constexpr Cents lowest = std::numeric_limits<Cents>::min();
constexpr Cents highest = std::numeric_limits<Cents>::max();

TEST(Money, ReadsWhatPeopleTypeAndWhatSheetsHold)
{
    const struct {
        std::string_view text;
        // Refuses a sign, a third decimal and a tab, but skips the no-break and em spaces around
        // "12". 10000000 makes 1,000,000,000 cents, one more than `highest_amount`.
        std::optional<Cents> typed;
        // Drops signs and letters and rounds further decimals: 9999998.999 becomes 9,999,999.00,
        // or 999999900 cents. The upper limit and the single point still hold.
        std::optional<Cents> in_a_sheet;
    } cases[] = {
        {" $ 1,234.5 ", 123450, 123450},
        {"9999999.99", 999999999, 999999999},
        {"0", 0, 0},
        {"007", 700, 700},
        {"5.", 500, 500},
        {".5", 50, 50},
        {"\u00a012\u2003", 1200, 1200},
        {"10000000", {}, {}},
        {"1.234", {}, 123},
        {"-5", {}, 500},
        {"+5", {}, 500},
        {"12\t34", {}, 123400},
        {"1.2.3", {}, {}},
        {".", {}, {}},
        {"", {}, {}},
        {"$", {}, {}},
        {"abc", {}, {}},
        {"MXN 50", {}, 5000},
        {"9999998.999", {}, 999999900},
        {"12345678901234567890123456789012345678901234567890", {}, {}},
    };
    for (const auto& [text, typed, in_a_sheet] : cases) {
        EXPECT_EQ(parse_money(text), typed) << text;
        EXPECT_EQ(parse_sheet_money(text), in_a_sheet) << text;
    }
}

TEST(Money, DoesNotGuessWhatADecimalCommaMeans)
{
    const struct {
        std::string_view text;
        // Refused when one or two digits after the last comma end the text; "12," and "12,50.5"
        // leave no such doubt.
        std::optional<Cents> confirmed;
        // Commas simply vanish: "1.2,5" is read as 1.25, which is 125 cents.
        std::optional<Cents> so_far;
    } cases[] = {
        {"12,50", {}, 1250'00},      {" $1,250 ,5 ", {}, 12505'00}, {",5", {}, 5'00},
        {"1.2,5", {}, 1'25},         {"12,", 12'00, 12'00},         {"12,50.5", 1250'50, 1250'50},
        {"1,250", 1250'00, 1250'00},
    };
    for (const auto& [text, confirmed, so_far] : cases) {
        EXPECT_EQ(parse_money(text), confirmed) << text;
        EXPECT_EQ(parse_optional_money(text, DecimalComma::Ignored), so_far) << text;
        EXPECT_EQ(parse_sheet_money(text), so_far) << text;
    }
}

TEST(Money, ReadsWholeNumbers)
{
    const struct {
        std::string_view text;
        // A number beyond 64 bits is refused, not capped: without its minus sign, the lowest one
        // is already one too many.
        std::optional<std::int64_t> number;
    } cases[] = {
        {" -12 ", -12},
        {"+7", 7},
        {"-9223372036854775808", lowest},
        {"9223372036854775808", {}},
        {"-", {}},
        {"+-7", {}},
        {"1.5", {}},
        {"", {}},
    };
    for (const auto& [text, number] : cases)
        EXPECT_EQ(parse_signed_int(text), number) << text;
}

TEST(Money, IsShownInThreeForms)
{
    const struct {
        Cents cents;
        // The cents go as a pair or stay as a pair: 1050 is 10.50 in each form, not 10.5.
        std::string_view full, brief, plain;
    } cases[] = {
        {0, "$0.00", "$0", "0"},
        {5, "$0.05", "$0.05", "0.05"},
        {-5, "-$0.05", "-$0.05", "-0.05"},
        {-100, "-$1.00", "-$1", "-1"},
        {1050, "$10.50", "$10.50", "10.50"},
        {50000, "$500.00", "$500", "500"},
        {200000000, "$2,000,000.00", "$2,000,000", "2000000"},
        {987654321, "$9,876,543.21", "$9,876,543.21", "9876543.21"},
        {lowest, "-$92,233,720,368,547,758.08", "-$92,233,720,368,547,758.08", "-92233720368547758.08"},
    };
    for (const auto& [cents, full, brief, plain] : cases) {
        EXPECT_EQ(format_money(cents), full);
        EXPECT_EQ(format_money_short(cents), brief);
        EXPECT_EQ(format_cents_plain(cents), plain);
    }
}

TEST(Money, CountsPointsAndThousands)
{
    // Ten cents make a point and the rest is dropped, so 19 cents are "1 punto", in the singular.
    // Negative amounts show as 0.
    const std::pair<std::string, std::string_view> cases[] = {
        {format_points(9), "0 puntos"},
        {format_points(19), "1 punto"},
        {format_points(1000500), "100,050 puntos"},
        {format_points(-500), "0 puntos"},
        {format_thousands(0), "0"},
        {format_thousands(999), "999"},
        {format_thousands(-1000), "-1,000"},
        {format_thousands(1234567), "1,234,567"},
    };
    for (const auto& [shown, expected] : cases)
        EXPECT_EQ(shown, expected);
}

TEST(Money, CalculatesWithoutOverflow)
{
    EXPECT_EQ(multiply_money(1250, 3), 3750);
    EXPECT_EQ(multiply_money(highest, -2), lowest);
    EXPECT_EQ(add_money(highest, 1), highest);
    EXPECT_EQ(add_money(lowest, -1), lowest);
    // The true result is one above `highest`.
    EXPECT_EQ(subtract_money(0, lowest), highest);
}

TEST(Money, PercentagesAreTruncatedOrRounded)
{
    const struct {
        Cents amount;
        std::int64_t percent;
        // Half a cent decides: 5 % of 1050 is 52.5 and gives 52 or 53, while 5 % of 1049 is 52.45
        // and gives 52 twice.
        Cents truncated, rounded;
    } cases[] = {
        {1999, 15, 299, 300},                                      // 299.85
        {-1999, 15, -299, -300}, {1050, 5, 52, 53},                // 52.5
        {1049, 5, 52, 52},       {highest, 100, highest, highest}, // the product alone needs more than 64 bits
    };
    for (const auto& [amount, percent, truncated, rounded] : cases) {
        EXPECT_EQ(truncated_percent(amount, percent), truncated) << amount;
        EXPECT_EQ(rounded_percent(amount, percent), rounded) << amount;
    }
}

} // namespace
} // namespace tendora
