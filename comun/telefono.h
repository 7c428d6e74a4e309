/// Customers' phone numbers: the one form in which they are compared, and the one in which they are shown.
#pragma once

#include <string>
#include <string_view>

namespace tendora {

inline constexpr std::size_t phone_digits = 10;      ///< of a whole number in Mexico
inline constexpr std::size_t most_phone_digits = 15; ///< with any country's code

/// A normal form with fewer digits is nobody's phone: it is neither looked up nor counted as shared.
inline constexpr std::size_t fewest_phone_digits = 7;

/// The normal form: the digits, without the "52" or "521" of Mexico before ten more.
std::string keep_phone_digits(std::string_view text);

/// The normal form of a search that can only be a phone or a part of one ("614 55"); any other text as it is.
std::string spell_sought_phone(std::string_view search);

/// "614 123 4567" when the normal form has ten digits, else the text as it is.
std::string format_phone(std::string_view text);

} // namespace tendora
