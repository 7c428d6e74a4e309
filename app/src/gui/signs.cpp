#include "gui/signs.h"

#include "comun/texto.h"
#include "gui/function_ref.h"
#include "plataforma/fuentes.h"

#include <algorithm>
#include <vector>

namespace tendora {

namespace {

// Stand-ins from the Yi syllables, which no text of the shop holds; the toolkit's fields refuse the characters that
// are meant for private use. The first ones belong to signs with an icon, in the order of `icon_aliases`; the
// others are dealt out as unknown signs turn up.
constexpr char32_t first_stand_in = 0xA000;
constexpr std::size_t most_signs = 0x400;
constexpr char32_t first_high = 0x10000;

/// All signs above U+FFFF seen so far; a sign's place in it is its private character. Only the window's thread
/// asks.
std::vector<char32_t>& known_signs()
{
    static std::vector<char32_t> signs = [] {
        std::vector<char32_t> with_icon;
        for (const IconAlias& alias : icon_aliases())
            if (alias.in_text >= first_high)
                with_icon.push_back(alias.in_text);
        return with_icon;
    }();
    return signs;
}

bool starts_high(char byte)
{
    return static_cast<unsigned char>(byte) >= 0xF0;
}

/// The text with each character for which `other` knows one exchanged. Damaged bytes stay as they are.
std::string replace_characters(std::string_view text, FunctionRef<char32_t(char32_t)> other)
{
    std::string out;
    for (std::size_t i = 0; i < text.size();) {
        const std::size_t start = i;
        if (const char32_t found = other(next_character(text, i)))
            append_character(out, found);
        else
            out += text.substr(start, i - start);
    }
    return out;
}

char32_t find_stand_in(char32_t sign)
{
    std::vector<char32_t>& signs = known_signs();
    auto found = std::ranges::find(signs, sign);
    if (found == signs.end()) {
        if (signs.size() == most_signs)
            return U'□';
        found = signs.insert(signs.end(), sign);
    }
    return first_stand_in + static_cast<char32_t>(found - signs.begin());
}

} // namespace

char32_t stand_in(char32_t character)
{
    return character < first_high ? 0 : find_stand_in(character);
}

std::string_view to_stand_ins(std::string_view text, std::string& buffer)
{
    if (std::ranges::none_of(text, starts_high))
        return text.data() ? text : std::string_view(""); // the toolkit takes no null pointer
    return buffer = replace_characters(text, [](char32_t c) { return stand_in(c); });
}

std::string from_stand_ins(std::string_view text)
{
    const std::vector<char32_t>& signs = known_signs();
    return replace_characters(text, [&](char32_t c) {
        return c >= first_stand_in && c - first_stand_in < signs.size() ? signs[c - first_stand_in] : U'\0';
    });
}

} // namespace tendora
