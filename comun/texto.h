/// Text: filters for what is typed, matching without accents, personal names, and the one door to Unicode's tables.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

constexpr bool is_digit(char byte)
{
    return byte >= '0' && byte <= '9';
}

// -- Unicode, over UTF-8. Damaged bytes read as U+FFFD; what returns part of a text leaves them as they are.
char32_t next_character(std::string_view text, std::size_t& position); ///< moves `position` past the character
void append_character(std::string& text, char32_t character);
bool is_valid_utf8(std::string_view text);
std::string to_valid_utf8(std::string_view text);
std::size_t count_characters(std::string_view text);
std::string first_characters(std::string_view text, std::size_t count);
bool is_white_space(char32_t character);
bool is_letter(char32_t character);
bool is_letter_or_number(char32_t character);
std::string to_upper(std::string_view text);
std::string to_lower(std::string_view text);
std::string to_ascii_lower(std::string_view text); ///< only A to Z, as SQLite's `lower`
char lower_ascii_letter(char byte);
std::string_view trim(std::string_view text); ///< removes Unicode white space at both ends
std::vector<std::string> split_words(std::string_view text);
std::vector<std::string> split(std::string_view text, char separator); ///< empty pieces stay
std::string join(std::span<const std::string> pieces, std::string_view between);

// -- what a field keeps of what is typed
std::string keep_digits(std::string_view text);
std::string keep_digits_max(std::string_view text, std::size_t most);
std::string keep_name_chars(std::string_view text); ///< letters, numbers and " $*,-."

// -- matching
char32_t without_accents(char32_t character); ///< of any language: Ñ becomes N, ş s
/// Lower case without accents; ñ becomes n. For imports, not for sorting.
std::string fold_accents(std::string_view text);
std::optional<std::size_t> find_column(std::span<const std::string> headers, std::span<const std::string> keywords);

/// What every search compares: lower case without accents, quotes and apostrophes. "pena" finds "PEÑA", and both
/// "o'farrill" and "ofarrill" find "O’Farrill".
std::string to_search_form(std::string_view text);
void append_search_form(std::string& form, std::string_view text);

constexpr bool is_plain_quote(char byte)
{
    return byte == '\'' || byte == '"' || byte == '`';
}

/// "Contains this", for LIKE … ESCAPE '\' over names and phones: what can only be a phone is sought by its digits.
std::string like_pattern(std::string_view text);

/// Where a customer's layaways are stored in the shop: "Zona 1 (A-I)", "Zona 2 (J-Q)" or "Zona 3 (R-Z)".
std::string_view classify_customer_zone(std::string_view name);

std::string capitalize_first(std::string_view text);

/// A capital at the start of every word, single blanks between.
std::string proper_case_name(std::string_view name);

} // namespace tendora
