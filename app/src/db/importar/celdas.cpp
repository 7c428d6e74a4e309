/*
 * Reads the loose text of spreadsheet cells as dates, amounts, piece counts and yes or no, and
 * tells a sheet's kind from its header. Text that cannot be read comes back as an empty optional,
 * 0 or false, so one bad cell is no error to the caller. Dates pass through a chain of readers in
 * which the first success wins, and the numbered and worded ones meet in `make_date` for the
 * calendar check. Stock falls back on the money reader for grouped numbers, so a change to amounts
 * can change stock too.
 */
#include "db/importar/celdas.h"

#include "comun/hojas/celda.h"
#include "comun/texto.h"
#include "db/inventario/inventario.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>

namespace tendora {
namespace {

using Number = std::optional<std::int64_t>;

// Signs, blanks and wrong lengths are refused before parsing. `least` has to be 1 or more, or an
// empty text would get past the check.
Number read_digits(std::string_view text, std::size_t least, std::size_t most)
{
    if (text.size() < least || text.size() > most || text.find_first_not_of("0123456789") != text.npos)
        return std::nullopt;
    return parse_signed_int(text);
}

// Takes the parts unchecked: one that is missing gives no date, and `parse_stored_day` refuses
// days such as 30 February.
std::optional<Date> make_date(Number year, Number month, Number day)
{
    if (!year || !month || !day)
        return std::nullopt;
    return parse_stored_day(fmt::format("{:04}-{:02}-{:02}", *year, *month, *day));
}

Number read_year(std::string_view text)
{
    // "69" becomes 2069 and "70" becomes 1970. Three digits fit neither branch, so "202" is no
    // year.
    constexpr std::int64_t first_of_last_century = 70;
    if (const Number year = read_digits(text, 2, 2))
        return *year + (*year < first_of_last_century ? 2000 : 1900);
    return read_digits(text, 4, 4);
}

/// The year stands last, or with four digits first.
std::optional<Date> read_numbered_date(std::string_view word)
{
    // One separator serves for the whole word: "5/3-2024" splits at the slash into two parts and
    // is refused.
    const auto parts = split(word, word.contains('/') ? '/' : '-');
    if (parts.size() != 3)
        return std::nullopt;
    const Number month = read_digits(parts[1], 1, 2);
    // Only four digits in front make it year first, so "24-03-05" is 24 March 2005.
    if (const Number year = read_digits(parts[0], 4, 4))
        return make_date(year, month, read_digits(parts[2], 1, 2));
    return make_date(read_year(parts[2]), month, read_digits(parts[0], 1, 2));
}

/// "2024-03-05T08:15:00"
std::optional<Date> read_iso_moment(std::string_view text)
{
    const auto halves = split(text, 'T');
    if (halves.size() != 2 || text.find('-') != 4)
        return std::nullopt;
    const auto time = split(halves[1], ':');
    // An unreadable part takes the value `end`, which is not below itself, and so fails like one
    // out of range.
    const auto is_below = [&](std::size_t part, int end) {
        return read_digits(time[part], 1, 2).value_or(end) < end;
    };
    // The size is tested first because `is_below` indexes `time` unchecked. The time is not
    // returned, but a wrong one such as 24:00:00 spoils the date.
    if (time.size() != 3 || !is_below(0, 24) || !is_below(1, 60) || !is_below(2, 60))
        return std::nullopt;
    return read_numbered_date(halves[0]);
}

Number read_month_name(std::string_view word)
{
    // The place in this list gives the month: "marzo" is cut to "mar", found at index 2, and
    // becomes 3. The word must be in lower case already.
    constexpr std::array<std::string_view, 12> months = {"ene", "feb", "mar", "abr", "may", "jun",
                                                         "jul", "ago", "sep", "oct", "nov", "dic"};
    const auto found = std::ranges::find(months, word.substr(0, 3));
    return found == months.end() ? Number() : found - months.begin() + 1;
}

std::optional<Date> read_worded_date(std::string_view text)
{
    // "5 de marzo del 2024 a las 3" becomes "5 marzo 2024 a las 3", of which the first three words
    // are read and the rest is ignored.
    std::string lower = to_lower(text);
    std::ranges::replace_if(lower, [](char sign) { return std::string_view(",-./").contains(sign); }, ' ');
    auto words = split_words(lower);
    std::erase_if(words, [](const std::string& word) { return word == "de" || word == "del"; });
    if (words.size() < 3)
        return std::nullopt;
    // Unlike in `read_year`, two digits are always of this century: "70" is 2070.
    Number year = parse_signed_int(words[2]);
    if (year && *year < 100)
        *year += 2000;
    return make_date(year, read_month_name(words[1]), parse_signed_int(words[0]));
}

std::optional<double> read_decimal(std::string_view text)
{
    text = trim(text);
    text.remove_prefix(text.starts_with('+') ? 1 : 0);
    return hojas::parse_number(text);
}

/// Only days from 1954 to 2119: other numbers are more likely something else.
std::optional<Date> read_serial_day(std::string_view text)
{
    const double serial = read_decimal(text).value_or(0);
    // Written as a negation so that NaN, which fails both comparisons, is refused before the cast.
    if (!(serial >= 20'000 && serial < 80'000))
        return std::nullopt;
    // The cast drops the time of day: 45356.9 is day 45356, 5 March 2024.
    return date_from_days(days_from_epoch({1899, 12, 30}) + static_cast<std::int64_t>(serial));
}

/// A digit, "e" and a digit, perhaps with a sign.
bool has_exponent(std::string_view text)
{
    // Both sides must be numbers, so the "e" in "50 pesos" is no exponent: "50 p" stands before
    // it.
    const std::size_t letter = text.find_first_of("eE");
    return letter != text.npos && read_decimal(text.substr(0, letter)) && read_decimal(text.substr(letter + 1));
}

} // namespace

ImportKind classify_sheet(std::span<const std::string> header)
{
    const auto has = [&](const std::vector<std::string>& words) { return find_column(header, words).has_value(); };
    // Layaways are tried first, since their sheets may have a price too: "Precio" with
    // "fecha_vencimiento" is no catalogue.
    if (has({"insoluto", "vencimiento", "apartado"}))
        return ImportKind::Layaways;
    if (has({"cliente", "razon", "nombre"}) && has({"ticket", "folio"}) && has({"abonado", "anticipo"}))
        return ImportKind::Layaways;
    return has({"precio", "exist"}) ? ImportKind::Catalogue : ImportKind::Customers;
}

std::optional<Date> parse_import_date(std::string_view text)
{
    text = trim(text);
    if (text.empty())
        return std::nullopt;
    // `front` needs the check for empty text above. Taking the first word alone lets "2024-03-05
    // 10:30" pass.
    return read_numbered_date(split_words(text).front())
        .or_else([&] { return read_iso_moment(text); })
        .or_else([&] { return read_worded_date(text); })
        .or_else([&] { return read_serial_day(text); });
}

std::optional<std::string> parse_ticket_timestamp(std::string_view text)
{
    constexpr std::size_t length = 12;
    const std::string digits = keep_digits_max(text, length);
    if (digits.size() < length)
        return std::nullopt;
    const auto pair = [&](std::size_t place) { return digits.substr(2 * place, 2); };
    std::string timestamp =
        fmt::format("20{}-{}-{} {}:{}:{}", pair(0), pair(1), pair(2), pair(3), pair(4), pair(5));
    // Refuses impossible moments such as month 13. Only the days are compared, so a later hour of
    // today passes.
    const auto moment = parse_stored_timestamp(timestamp);
    if (!moment || moment->date > local_today())
        return std::nullopt;
    return timestamp;
}

bool parse_yes_no(std::string_view text)
{
    constexpr std::array<std::string_view, 7> yes = {"1", "x", "si", "sí", "yes", "true", "verdadero"};
    return std::ranges::find(yes, to_lower(trim(text))) != yes.end();
}

std::optional<Cents> parse_import_money(std::string_view text)
{
    // With no digit at all, npos + 1 wraps to 0 and `amount` is empty.
    std::string amount(text.substr(0, text.find_last_of("0123456789") + 1)); // without "pesos"
    if (ends_in_decimal_comma(amount)) {
        std::erase(amount, '.');
        // Earlier commas stay as thousands marks: "$ 1,250,5" becomes "$ 1,250.5".
        amount[amount.rfind(',')] = '.';
        return parse_sheet_money(amount);
    }
    if (!has_exponent(text))
        return parse_sheet_money(text);
    // Written out in full before parsing: "1.5E+3" becomes "1500.00", and "5.7e-14" becomes
    // "0.00".
    return read_decimal(text).and_then(
        [](double pesos) { return parse_sheet_money(fmt::format("{:.2f}", pesos)); });
}

std::int64_t parse_import_stock(std::string_view text)
{
    const auto number = read_decimal(text);
    // "1,200", as a sheet shows it and saves it into a delimited text
    const bool is_grouped = !number && text.find_first_not_of("0123456789., ") == text.npos;
    // "1,200" is read as 120000 cents and divided back to 1200 pieces. Halves round away from
    // zero, so 2.5 gives 3.
    const double pieces =
        std::round(is_grouped ? parse_import_money(text).value_or(0) / 100.0 : number.value_or(0));
    // The range is checked before the cast, which is undefined for a double that does not fit. NaN
    // fails the first comparison.
    return pieces > 0 && pieces <= highest_stock ? static_cast<std::int64_t>(pieces) : 0;
}

} // namespace tendora
