/*
 * Decides from a cell's number format whether its number is an amount, a date or a duration, and
 * builds the matching Cell. Format codes are classified when they are defined; to_cell later goes
 * from style to format to kind. Formats the workbook does not define fall back to fixed number
 * ranges. Dates are moved to the day count of Moment on conversion, so counts_from_1904 must be
 * set before that.
 */
#include "comun/hojas/formatos.h"

#include "comun/texto.h"

namespace tendora::hojas {
namespace {

/// The kind of a format that the workbook doesn't define because every program knows its number.
NumberKind builtin_kind(std::uint32_t format)
{
    const auto between = [format](std::uint32_t first, std::uint32_t last) {
        return format >= first && format <= last;
    };
    if (between(14, 17) || format == 22 || between(27, 36) || between(50, 58))
        return NumberKind::Date;
    if (between(18, 21) || between(45, 47))
        return NumberKind::Duration;
    return NumberKind::Number;
}

/// What stands in brackets is a colour, a condition or a currency, or else counts hours, minutes or seconds: "[h]".
bool counts_time(std::string_view bracketed)
{
    // One letter repeated, as in "hh"; "red" and "$-80a" fail. The empty check must come first, as
    // front() needs a character.
    return !bracketed.empty() && bracketed.find_first_not_of(bracketed.front()) == std::string_view::npos &&
           std::string_view("hms").contains(bracketed.front());
}

/// From a workbook's count of days to that of `Moment`. Excel counts a 29 February 1900, which never was.
double days_to_add(double serial, bool counts_from_1904)
{
    constexpr double days_to_1904 = 1462;
    constexpr double false_leap_day = 60;
    if (counts_from_1904)
        return days_to_1904;
    // Serial 1 is 1 January 1900, two days after 30 December 1899, so it needs one more. From 60
    // on the extra leap day makes up for it: 61 is 1 March in both counts. Below 1 there is just a
    // time of day.
    return serial >= 1 && serial < false_leap_day ? 1 : 0;
}

} // namespace

NumberKind classify_format_code(std::string_view code)
{
    const std::string lower = to_lower(code);
    if (lower == "general")
        return NumberKind::Number;

    bool has_date = false;
    bool has_month_or_minute = false;
    bool has_time = false;
    for (std::size_t i = 0; i < lower.size(); ++i) {
        switch (lower[i]) {
        case '"':
            i = lower.find('"', i + 1);
            break;
        case '\\':
        case '_':
        case '*':
            ++i;
            break;
        case '[': {
            const std::size_t end = lower.find(']', i);
            // Counted time settles the kind at once, whatever else the code holds.
            if (end != std::string::npos && counts_time(std::string_view(lower).substr(i + 1, end - i - 1)))
                return NumberKind::Duration;
            i = end;
            break;
        }
        case 'd':
        case 'y':
            has_date = true;
            break;
        case 'm':
            // An "m" may be month or minute; the verdict waits until the scan has shown whether
            // hours or seconds are present.
            has_month_or_minute = true;
            break;
        case 'h':
        case 's':
            has_time = true;
            break;
        default:
            break;
        }
        // An unclosed quote or bracket leaves i at npos. Without this stop, ++i would wrap to 0
        // and the scan would start over without end.
        if (i == std::string::npos)
            break;
    }
    if (has_date || (has_month_or_minute && !has_time))
        return NumberKind::Date;
    return has_time ? NumberKind::Duration : NumberKind::Number;
}

NumberKind NumberFormats::kind_of(std::uint32_t format) const
{
    const auto defined = m_kinds.find(format);
    // The workbook's own definition wins over the built-in meaning of the same number.
    return defined != m_kinds.end() ? defined->second : builtin_kind(format);
}

Cell NumberFormats::to_cell(double number, std::size_t style) const
{
    // A style beyond the list is no error; the number stays a plain one.
    switch (style < m_styles.size() ? kind_of(m_styles[style]) : NumberKind::Number) {
    case NumberKind::Date:
        return Moment{number + days_to_add(number, counts_from_1904)};
    case NumberKind::Duration:
        return Moment{number, true};
    case NumberKind::Number:
        break;
    }
    return number;
}

} // namespace tendora::hojas
