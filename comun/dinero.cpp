/*
 * Parses, formats and calculates money, held as whole cents in 64 bits. Typed text is cleaned of
 * marks and read digit by digit, without floating point; only sheet cells that fail this are read
 * as a decimal number and rounded. Arithmetic runs in 128 bits and is clamped on the way back, so
 * a result too large stops at the limit instead of wrapping round.
 */
#include "comun/dinero.h"

#include "comun/texto.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>
#include <limits>

namespace tendora {
namespace {

// Wide enough for the product of any two 64-bit numbers. The keyword keeps pedantic compilers from
// warning about the extension.
__extension__ using Wide = __int128;

Cents keep_within_64_bits(Wide value)
{
    constexpr Wide lowest = std::numeric_limits<Cents>::min();
    constexpr Wide highest = std::numeric_limits<Cents>::max();
    return static_cast<Cents>(std::clamp(value, lowest, highest));
}

/// Works for the most negative number too.
std::uint64_t magnitude(std::int64_t number)
{
    const auto bits = static_cast<std::uint64_t>(number);
    // Unsigned subtraction wraps by definition, whereas negating the lowest signed number would
    // overflow.
    return number < 0 ? 0 - bits : bits;
}

std::string group_digits(std::uint64_t number)
{
    char buffer[26]; // 20 digits and 6 commas
    char* start = std::end(buffer);
    int digits = 0;
    // Fills the buffer from its end, lowest digit first: 1254 puts down 4, 5, 2, a comma, then 1.
    // The body runs once even for 0, which gives "0".
    do {
        if (digits > 0 && digits % 3 == 0)
            *--start = ',';
        *--start = static_cast<char>('0' + number % 10);
        number /= 10;
        ++digits;
    } while (number != 0);
    return {start, std::end(buffer)};
}

std::string strip_marks(std::string_view text, std::string_view marks)
{
    std::string kept(trim(text));
    std::erase_if(kept, [&](char character) { return marks.contains(character); });
    return kept;
}

std::string keep_digits_and_point(std::string_view text)
{
    std::string kept(text);
    std::erase_if(kept, [](char character) { return !is_digit(character) && character != '.'; });
    return kept;
}

} // namespace

// Looks at the last character that is no digit: "12,50" ends in a decimal comma, "1,254" does not,
// having three digits after it, nor does "1,254.00", where the point comes last.
bool ends_in_decimal_comma(std::string_view text)
{
    const std::string amount = strip_marks(text, " $");
    const std::size_t comma = amount.find_last_not_of("0123456789");
    if (comma == std::string::npos || amount[comma] != ',')
        return false;
    const std::size_t decimals = amount.size() - comma - 1;
    return decimals == 1 || decimals == 2;
}

std::optional<Cents> parse_money(std::string_view text, DecimalComma comma)
{
    constexpr std::size_t most_peso_digits = 7;
    // Must come before commas are stripped, or "12,50" would be read as 1250 pesos.
    if (comma == DecimalComma::Refused && ends_in_decimal_comma(text))
        return std::nullopt;
    const std::string amount = strip_marks(text, " $,");
    // Without a point this is the text's length, and the cents come out empty.
    const std::size_t point = std::min(amount.find('.'), amount.size());
    const std::string_view pesos = std::string_view(amount).substr(0, point);
    const std::string_view cents = std::string_view(amount).substr(std::min(point + 1, amount.size()));
    // One side of the point may be empty: ".5" is 50 cents and "5." is 500, but "." alone is
    // refused. Seven digits allow at most 9,999,999.99.
    if (pesos.size() > most_peso_digits || cents.size() > 2 || (pesos.empty() && cents.empty()))
        return std::nullopt;
    if (!std::ranges::all_of(pesos, is_digit) || !std::ranges::all_of(cents, is_digit))
        return std::nullopt;

    Cents total = 0;
    for (const char digit : pesos)
        total = total * 10 + (digit - '0');
    // Absent places count as 0: "1,254.5" goes from 1254 to 12545 to 125450 cents.
    for (std::size_t place = 0; place < 2; ++place)
        total = total * 10 + (place < cents.size() ? cents[place] - '0' : 0);
    return total;
}

std::optional<Cents> parse_optional_money(std::string_view text, DecimalComma comma)
{
    // Blank text is 0, while text that cannot be read still gives nothing.
    return trim(text).empty() ? 0 : parse_money(text, comma);
}

std::optional<Cents> parse_sheet_money(std::string_view text)
{
    if (const auto typed = parse_money(text, DecimalComma::Ignored))
        return typed;
    constexpr double limit_in_pesos = 9'999'999;
    // Only digits and points are left, so from_chars meets no exponent or "inf". "99.999 MXN"
    // becomes 99.999 and is rounded to 10000 cents; "1.2.3" stops at the second point and is
    // refused.
    const std::string number = keep_digits_and_point(text);
    const char* end = number.data() + number.size();
    double pesos = 0;
    const auto read = std::from_chars(number.data(), end, pesos);
    if (read.ec != std::errc{} || read.ptr != end || pesos >= limit_in_pesos)
        return std::nullopt;
    return std::llround(pesos * 100);
}

std::optional<std::int64_t> parse_signed_int(std::string_view text)
{
    text = trim(text);
    // from_chars accepts a minus but no plus, so the plus is removed here. Without the check that
    // follows, "+-5" would pass as -5.
    if (text.starts_with('+')) {
        text.remove_prefix(1);
        if (text.starts_with('-'))
            return std::nullopt;
    }
    const char* end = text.data() + text.size();
    std::int64_t number = 0;
    const auto read = std::from_chars(text.data(), end, number);
    // Trailing characters, blank text and numbers beyond 64 bits all end here.
    if (read.ec != std::errc{} || read.ptr != end)
        return std::nullopt;
    return number;
}

std::string format_money(Cents cents)
{
    // The sign is set apart first, so that -5 becomes "-$0.05" although its whole pesos are 0.
    const std::uint64_t amount = magnitude(cents);
    std::string text = cents < 0 ? "-$" : "$";
    text += group_digits(amount / 100);
    text += '.';
    text += static_cast<char>('0' + amount % 100 / 10);
    text += static_cast<char>('0' + amount % 10);
    return text;
}

std::string join_money(std::span<const Cents> amounts)
{
    std::string text;
    for (const Cents amount : amounts)
        text.append(text.empty() ? "" : ", ").append(format_money(amount));
    return text;
}

std::string format_money_short(Cents cents)
{
    std::string text = format_money(cents);
    if (text.ends_with(".00"))
        text.resize(text.size() - 3);
    return text;
}

std::string format_cents_plain(Cents cents)
{
    const std::uint64_t amount = magnitude(cents);
    const std::string_view sign = cents < 0 ? "-" : "";
    if (amount % 100 == 0)
        return fmt::format("{}{}", sign, amount / 100);
    return fmt::format("{}{}.{:02}", sign, amount / 100, amount % 100);
}

std::string format_points(Cents cents)
{
    constexpr Cents cents_a_point = 10;
    // Ten cents make a point and the rest is dropped: 259 cents are 25 points. A negative balance
    // shows as 0.
    const Cents points = std::max<Cents>(cents, 0) / cents_a_point;
    return format_thousands(points) + (points == 1 ? " punto" : " puntos");
}

std::string format_thousands(std::int64_t number)
{
    return (number < 0 ? "-" : "") + group_digits(magnitude(number));
}

Cents multiply_money(Cents amount, std::int64_t times)
{
    return keep_within_64_bits(Wide{amount} * times);
}

Cents truncated_percent(Cents amount, std::int64_t percent)
{
    // Multiplies before dividing, so only the final fraction is cut: 10 percent of 999 is 99.
    return keep_within_64_bits(Wide{amount} * percent / 100);
}

Cents rounded_percent(Cents amount, std::int64_t percent)
{
    const Wide hundredths = Wide{amount} * percent;
    // Adding half the divisor, with the sign of the product, rounds halves away from zero: 10
    // percent of 999 is 100, of -999 it is -100.
    return keep_within_64_bits((hundredths + (hundredths < 0 ? -50 : 50)) / 100);
}

Cents prorate(Cents amount, std::int64_t part, std::int64_t whole)
{
    // A whole below 1 gives 0, which also avoids dividing by zero. Shares are cut towards zero, so
    // they may add up to less than the amount: three thirds of 1000 are 333 each, 999 together.
    return whole < 1 ? 0 : keep_within_64_bits(Wide{amount} * part / whole);
}

Cents add_money(Cents a, Cents b)
{
    return keep_within_64_bits(Wide{a} + b);
}

Cents subtract_money(Cents amount, Cents less)
{
    return keep_within_64_bits(Wide{amount} - less);
}

} // namespace tendora
