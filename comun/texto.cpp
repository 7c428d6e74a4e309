/*
 * Decodes, filters, folds and splits UTF-8 text, with ICU supplying the Unicode rules. The loops
 * over characters rest on `next_character`, which reads one character and moves the position on;
 * what is kept goes back through `append_character` or is cut from the source by position. Two
 * foldings live side by side: `fold_accents` goes through capitals and a small table of accented
 * letters, while the search form takes accents off by decomposition. Apart from the ICU tables,
 * fetched once on first use, no state is kept between calls.
 */
#include "comun/texto.h"

#include "comun/telefono.h"

#include <unicode/ucasemap.h>
#include <unicode/uchar.h>
#include <unicode/unorm2.h>
#include <unicode/utf8.h>

#include <algorithm>

namespace tendora {
namespace {

constexpr char32_t replacement = 0xfffd;

constexpr bool is_ascii(char32_t character)
{
    return character < 0x80;
}

bool is_all_ascii(std::string_view text)
{
    return std::ranges::all_of(text, [](char byte) { return is_ascii(static_cast<unsigned char>(byte)); });
}

char to_ascii_upper(char byte)
{
    return byte >= 'a' && byte <= 'z' ? static_cast<char>(byte - 'a' + 'A') : byte;
}

/// The rules that hold for every language.
const UCaseMap* case_map()
{
    // Opened on the first call and kept until the program ends; C++ runs the initializer of a
    // local static once, even when several threads arrive together.
    static const UCaseMap* map = [] {
        UErrorCode status = U_ZERO_ERROR;
        return ucasemap_open("", 0, &status);
    }();
    return map;
}

std::string map_case(std::string_view text, decltype(ucasemap_utf8ToUpper)& map_text)
{
    constexpr std::size_t most_growth = 3; // of any character in either direction, a damaged byte included
    std::string mapped(text.size() * most_growth, '\0');
    UErrorCode status = U_ZERO_ERROR;
    const std::int32_t length = map_text(case_map(), mapped.data(), static_cast<std::int32_t>(mapped.size()),
                                         text.data(), static_cast<std::int32_t>(text.size()), &status);
    // A result that fills the buffer to the last byte is a mere warning to ICU, as no room is left
    // for the closing zero; it passes here. After a real failure the caller gets the text with its
    // case unchanged.
    if (U_FAILURE(status))
        return std::string(text);
    mapped.resize(static_cast<std::size_t>(length));
    return mapped;
}

std::size_t first_character_size(std::string_view text)
{
    std::size_t position = 0;
    next_character(text, position);
    return position;
}

/// An accent that stands as a character of its own behind its letter.
constexpr bool is_accent(char32_t character)
{
    return character >= 0x300 && character < 0x370;
}

/// Beyond ASCII; an apostrophe, too.
constexpr bool is_curved_quote(char32_t character)
{
    return std::u32string_view(U"‘’‚‛“”„‟«»‹›´ʼ′″").contains(character);
}

void escape(std::string& text, char sign)
{
    // The step of two passes over the new backslash and the sign itself; a smaller one would find
    // the same sign again without end. In "50%" the sign at 2 moves to 3, and the search goes on
    // at 4.
    for (std::size_t at = text.find(sign); at != std::string::npos; at = text.find(sign, at + 2))
        text.insert(at, 1, '\\');
}

/// Capital without accent; ñ becomes N.
char32_t fold_upper_char(char32_t character)
{
    if (is_ascii(character))
        return static_cast<unsigned char>(to_ascii_upper(static_cast<char>(character)));

    std::string text;
    append_character(text, character);
    // The capital may be several characters long: "ß" becomes "SS", of which the first S is taken
    // below.
    text = to_upper(text);
    std::size_t position = 0;
    const char32_t capital = next_character(text, position);
    // Both tables run in step: Ñ stands at index 9 above, N at index 9 below. A letter added to
    // one needs its partner at the same place in the other. Capitals not listed, such as Ç, stay
    // as they are.
    constexpr std::u32string_view accented = U"ÀÁÄÈÉËÌÍÏÑÒÓÖÙÚÜ";
    constexpr std::u32string_view plain = U"AAAEEEIIINOOOUUU";
    const std::size_t found = accented.find(capital);
    return found == accented.npos ? capital : plain[found];
}

} // namespace

// --------------------------------------------------------------------------------------------------------- Unicode

char32_t next_character(std::string_view text, std::size_t& position)
{
    // At the end the position does not move, so a loop must test it against the size itself;
    // before the end at least one byte is consumed, which lets those loops finish.
    if (position >= text.size())
        return replacement;
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(text.data());
    UChar32 character = 0;
    U8_NEXT_OR_FFFD(bytes, position, text.size(), character);
    return static_cast<char32_t>(character);
}

void append_character(std::string& text, char32_t character)
{
    // The macro below encodes without checking, so surrogates and values above 0x10FFFF are
    // replaced first. Noncharacters such as U+FFFE can be encoded and are let through.
    if (!U_IS_UNICODE_CHAR(character) && !U_IS_UNICODE_NONCHAR(character))
        character = replacement;
    std::uint8_t bytes[U8_MAX_LENGTH];
    std::size_t length = 0;
    U8_APPEND_UNSAFE(bytes, length, character);
    text.append(reinterpret_cast<const char*>(bytes), length);
}

bool is_valid_utf8(std::string_view text)
{
    constexpr std::string_view replacement = "\uFFFD";
    for (std::size_t position = 0; position < text.size();) {
        const std::size_t start = position;
        if (static_cast<unsigned char>(text[position]) < 0x80)
            ++position;
        else if (next_character(text, position) == U'\uFFFD' && text.substr(start, position - start) != replacement)
            return false;
    }
    return true;
}

std::string to_valid_utf8(std::string_view text)
{
    std::string valid;
    for (std::size_t position = 0; position < text.size();)
        append_character(valid, next_character(text, position));
    return valid;
}

std::size_t count_characters(std::string_view text)
{
    std::size_t count = 0;
    for (std::size_t position = 0; position < text.size(); ++count)
        next_character(text, position);
    return count;
}

std::string first_characters(std::string_view text, std::size_t count)
{
    std::size_t position = 0;
    // Stops at whichever ends first, the count or the text, so a count beyond the length gives the
    // whole text. Cutting by position never splits a character.
    for (; count > 0 && position < text.size(); --count)
        next_character(text, position);
    return std::string(text.substr(0, position));
}

bool is_white_space(char32_t character)
{
    return u_isUWhiteSpace(static_cast<UChar32>(character));
}

bool is_letter(char32_t character)
{
    return u_isUAlphabetic(static_cast<UChar32>(character));
}

bool is_letter_or_number(char32_t character)
{
    // The mask takes in decimal digits, letter-like numbers such as Roman numerals, and others
    // such as ½.
    return is_letter(character) || (U_GET_GC_MASK(static_cast<UChar32>(character)) & U_GC_N_MASK) != 0;
}

std::string to_upper(std::string_view text)
{
    if (!is_all_ascii(text))
        return map_case(text, ucasemap_utf8ToUpper);
    std::string upper(text);
    std::ranges::transform(upper, upper.begin(), to_ascii_upper);
    return upper;
}

std::string to_lower(std::string_view text)
{
    if (!is_all_ascii(text))
        return map_case(text, ucasemap_utf8ToLower);
    return to_ascii_lower(text);
}

char lower_ascii_letter(char byte)
{
    // The bytes of characters beyond ASCII lie outside A to Z, so this can run over UTF-8 byte by
    // byte without harming them.
    return byte >= 'A' && byte <= 'Z' ? static_cast<char>(byte - 'A' + 'a') : byte;
}

std::string to_ascii_lower(std::string_view text)
{
    std::string lower(text);
    std::ranges::transform(lower, lower.begin(), lower_ascii_letter);
    return lower;
}

std::string_view trim(std::string_view text)
{
    // Starting at the end makes a blank text come out empty. For " ab " the start drops from 4 to
    // 1 and stays there, the end moves to 2 and then 3, and "ab" is left. The result is a view
    // into `text` and must not outlive its bytes.
    std::size_t start = text.size();
    std::size_t end = text.size();
    for (std::size_t position = 0; position < text.size();) {
        const std::size_t here = position;
        if (is_white_space(next_character(text, position)))
            continue;
        start = std::min(start, here);
        end = position;
    }
    return text.substr(start, end - start);
}

std::vector<std::string> split_words(std::string_view text)
{
    std::vector<std::string> words;
    bool inside = false;
    for (std::size_t position = 0; position < text.size();) {
        const std::size_t here = position;
        if (is_white_space(next_character(text, position))) {
            inside = false;
            continue;
        }
        // A word is opened by its first character, not by the blank before it, so blanks in a row
        // or at the ends make no empty words.
        if (!inside)
            words.emplace_back();
        inside = true;
        words.back() += text.substr(here, position - here);
    }
    return words;
}

std::vector<std::string> split(std::string_view text, char separator)
{
    std::vector<std::string> pieces;
    // There is one piece more than there are separators: "a,,b," gives "a", "", "b" and "", and an
    // empty text gives one empty piece. `join` with the same separator restores the text.
    for (std::size_t end = text.find(separator); end != std::string_view::npos; end = text.find(separator)) {
        pieces.emplace_back(text.substr(0, end));
        text.remove_prefix(end + 1);
    }
    pieces.emplace_back(text);
    return pieces;
}

std::string join(std::span<const std::string> pieces, std::string_view between)
{
    std::string joined;
    for (const std::string& piece : pieces) {
        // Compares addresses, not contents: a later piece equal to the first still gets its
        // separator.
        if (&piece != &pieces.front())
            joined += between;
        joined += piece;
    }
    return joined;
}

// ---------------------------------------------------------------------------------------------------------- fields

std::string keep_digits(std::string_view text)
{
    std::string kept(text);
    std::erase_if(kept, [](char byte) { return !is_digit(byte); });
    return kept;
}

std::string keep_digits_max(std::string_view text, std::size_t most)
{
    std::string kept = keep_digits(text);
    // Without the minimum, `resize` would pad a shorter number with zero bytes up to `most`.
    kept.resize(std::min(kept.size(), most));
    return kept;
}

std::string keep_name_chars(std::string_view text)
{
    constexpr std::u32string_view allowed_signs = U" $*,-.";
    std::string kept;
    for (std::size_t position = 0; position < text.size();) {
        const char32_t character = next_character(text, position);
        // Damaged bytes arrive as U+FFFD, which is neither letter, number nor allowed sign, and so
        // drop out.
        if (is_letter_or_number(character) || allowed_signs.contains(character))
            append_character(kept, character);
    }
    return kept;
}

// -------------------------------------------------------------------------------------------------------- matching

char32_t without_accents(char32_t character)
{
    static const UNormalizer2* canonical = [] {
        UErrorCode status = U_ZERO_ERROR;
        return unorm2_getNFDInstance(&status);
    }();
    constexpr std::int32_t most = 8;
    UChar parts[most];
    UErrorCode status = U_ZERO_ERROR;
    const std::int32_t count =
        unorm2_getDecomposition(canonical, static_cast<UChar32>(character), parts, most, &status);
    // The count is negative when the character has no decomposition. With all further parts
    // required to be accents, Ǘ, which splits into U and two accents, gives U, while a Korean
    // syllable splits into letters and stays whole. The test also shields the return below: a base
    // beyond 16 bits would put half a surrogate pair in `parts[0]`, but its other half is no
    // accent.
    if (U_FAILURE(status) || count < 2 || !std::all_of(parts + 1, parts + count, is_accent))
        return character;
    return parts[0];
}

std::string fold_accents(std::string_view text)
{
    std::string folded;
    folded.reserve(text.size());
    // Capitals come first because the table of accents holds nothing else; the last step brings
    // all to lower case. So "Ñ" goes to "N" and then "n", and "ß" by way of "S" to "s".
    for (std::size_t position = 0; position < text.size();)
        append_character(folded, fold_upper_char(next_character(text, position)));
    return to_lower(folded);
}

std::optional<std::size_t> find_column(std::span<const std::string> headers, std::span<const std::string> keywords)
{
    std::vector<std::string> folded;
    for (const std::string& header : headers)
        folded.push_back(fold_accents(header));
    // Keywords form the outer loop, so an earlier keyword wins over an earlier column. They are
    // compared as given with folded headers, and must therefore be in lower case and without the
    // accents that `fold_accents` removes.
    for (const std::string& keyword : keywords) {
        const auto found =
            std::ranges::find_if(folded, [&](const auto& header) { return header.contains(keyword); });
        if (found != folded.end())
            return static_cast<std::size_t>(found - folded.begin());
    }
    return std::nullopt;
}

std::string to_search_form(std::string_view text)
{
    std::string form;
    append_search_form(form, text);
    return form;
}

void append_search_form(std::string& form, std::string_view text)
{
    for (std::size_t position = 0; position < text.size();) {
        // ASCII needs no decoding or decomposition, so it takes a short way; plain quotes can be
        // dropped here because they are ASCII.
        if (is_ascii(static_cast<unsigned char>(text[position]))) {
            const char byte = text[position++];
            if (!is_plain_quote(byte))
                form += lower_ascii_letter(byte);
            continue;
        }
        const char32_t letter = without_accents(next_character(text, position));
        // An accent that follows its letter as a character of its own is dropped here, so "e" plus
        // U+0301 and "é" give the same form.
        if (!is_accent(letter) && !is_curved_quote(letter))
            append_character(form, static_cast<char32_t>(u_tolower(static_cast<UChar32>(letter))));
    }
}

std::string like_pattern(std::string_view text)
{
    std::string pattern = spell_sought_phone(trim(text));
    // The backslash must come first. Were "%" escaped before it, "\%" would have its own backslash
    // doubled, and the "%" would be a wildcard again.
    for (const char sign : {'\\', '%', '_'})
        escape(pattern, sign);
    return '%' + pattern + '%';
}

std::string_view classify_customer_zone(std::string_view name)
{
    // A name without any letter keeps this A and lands in the first zone.
    char32_t initial = U'A';
    for (std::size_t position = 0; position < name.size();) {
        const char32_t character = next_character(name, position);
        if (is_letter(character)) {
            initial = fold_upper_char(character);
            break;
        }
    }
    if (initial >= U'J' && initial <= U'Q')
        return "Zona 2 (J-Q)";
    if (initial >= U'R' && initial <= U'Z')
        return "Zona 3 (R-Z)";
    // Also takes capitals outside A to Z: Ç is not in the folding table and lies beyond Z.
    return "Zona 1 (A-I)";
}

// ----------------------------------------------------------------------------------------------------------- names

std::string capitalize_first(std::string_view text)
{
    const std::size_t size = text.empty() ? 0 : first_character_size(text);
    // The first character may grow, as "ßa" to "SSa", so the rest is appended rather than
    // overwritten in place. The rest keeps its case: "mcDONALD" becomes "McDONALD".
    return to_upper(text.substr(0, size)).append(text.substr(size));
}

std::string proper_case_name(std::string_view name)
{
    std::vector<std::string> words = split_words(name);
    for (std::string& word : words) {
        // Empty parts survive both ways, so "x--y" becomes "X--Y" with both hyphens.
        std::vector<std::string> parts = split(word, '-');
        std::ranges::transform(parts, parts.begin(), capitalize_first);
        word = join(parts, "-");
    }
    return join(words, " ");
}

} // namespace tendora
