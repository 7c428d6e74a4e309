/*
 * Reduces phone numbers to bare digits, the form that both the phone search and the grouped
 * display build on.
 */
#include "comun/telefono.h"

#include "comun/texto.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora {

std::string keep_phone_digits(std::string_view text)
{
    std::string digits = keep_digits(text);
    // The whole length tells a prefix from a number that merely begins with 52: "5216141234567"
    // has 13 digits and loses three, "5212345678" has ten and stays.
    if ((digits.size() == 12 && digits.starts_with("52")) || (digits.size() == 13 && digits.starts_with("521")))
        digits.erase(0, digits.size() - 10);
    return digits;
}

std::string spell_sought_phone(std::string_view search)
{
    constexpr std::string_view written_between = " ()+-.";
    const auto belongs = [&](char byte) { return is_digit(byte) || written_between.contains(byte); };
    // `all_of` is true for an empty text; `any_of` keeps "" and "-" from counting as phones.
    const bool is_phone = std::ranges::all_of(search, belongs) && std::ranges::any_of(search, is_digit);
    return is_phone ? keep_phone_digits(search) : std::string(search);
}

std::string format_phone(std::string_view text)
{
    const std::string digits = keep_phone_digits(text);
    if (digits.size() != phone_digits)
        return std::string(text);
    return fmt::format("{} {} {}", digits.substr(0, 3), digits.substr(3, 3), digits.substr(6));
}

} // namespace tendora
