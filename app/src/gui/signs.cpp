#include "gui/signs.h"

#include "plataforma/fuentes.h"

#include <algorithm>
#include <vector>

namespace tendora {

namespace {

// Stand-ins from the Yi syllables, which no text of the shop holds; the toolkit's fields refuse the characters that
// are meant for private use. The first ones belong to signs with an icon, in the order of `icon_aliases`; the
// others are dealt out as unknown signs turn up.
constexpr char32_t first_stand_in = 0xA000;
constexpr char stand_in_lead = '\xEA'; // first byte of U+A000 to U+AFFF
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

char32_t bits(char byte)
{
    return static_cast<char32_t>(static_cast<unsigned char>(byte) & 0x3F);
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

void append_utf8(std::string& text, char32_t c)
{
    const auto put = [&](char32_t byte) { text += static_cast<char>(byte); };
    if (c < 0x80) {
        put(c);
    } else if (c < 0x800) {
        put(0xC0 | c >> 6);
        put(0x80 | (c & 0x3F));
    } else if (c < first_high) {
        put(0xE0 | c >> 12);
        put(0x80 | (c >> 6 & 0x3F));
        put(0x80 | (c & 0x3F));
    } else {
        put(0xF0 | c >> 18);
        put(0x80 | (c >> 12 & 0x3F));
        put(0x80 | (c >> 6 & 0x3F));
        put(0x80 | (c & 0x3F));
    }
}

char32_t stand_in(char32_t character)
{
    return character < first_high ? 0 : find_stand_in(character);
}

std::string_view to_stand_ins(std::string_view text, std::string& buffer)
{
    if (std::ranges::none_of(text, starts_high))
        return text.data() ? text : std::string_view(""); // the toolkit takes no null pointer
    buffer.clear();
    for (std::size_t i = 0; i < text.size();) {
        if (!starts_high(text[i]) || i + 4 > text.size()) {
            buffer += text[i++];
            continue;
        }
        const char32_t lead = static_cast<char32_t>(static_cast<unsigned char>(text[i]) & 0x07);
        append_utf8(buffer, find_stand_in(lead << 18 | bits(text[i + 1]) << 12 | bits(text[i + 2]) << 6 |
                                          bits(text[i + 3])));
        i += 4;
    }
    return buffer;
}

std::string from_stand_ins(std::string_view text)
{
    const std::vector<char32_t>& signs = known_signs();
    std::string out;
    for (std::size_t i = 0; i < text.size();) {
        if (text[i] == stand_in_lead && i + 3 <= text.size()) {
            const char32_t c = 0xA000 | bits(text[i + 1]) << 6 | bits(text[i + 2]);
            if (c >= first_stand_in && c - first_stand_in < signs.size()) {
                append_utf8(out, signs[c - first_stand_in]);
                i += 3;
                continue;
            }
        }
        out += text[i++];
    }
    return out;
}

} // namespace tendora
