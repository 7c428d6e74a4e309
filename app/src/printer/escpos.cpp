#include "printer/escpos.h"

#include "comun/texto.h"

#include <algorithm>
#include <initializer_list>
#include <iterator>
#include <string_view>

namespace tendora {
namespace {

constexpr std::uint8_t esc = 0x1b;
constexpr std::uint8_t gs = 0x1d;
constexpr std::uint8_t line_feed = 0x0a;

void append(PrinterBytes& bytes, std::initializer_list<std::uint8_t> more)
{
    bytes.insert(bytes.end(), more);
}

void append(PrinterBytes& bytes, const PrinterBytes& more)
{
    bytes.insert(bytes.end(), more.begin(), more.end());
}

/// What the printer has for the bytes from 0x80 to 0xAF.
constexpr std::u32string_view cp437_signs = U"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»";

struct PrintedAs {
    char32_t character;
    std::uint8_t byte;
};

/// Signs that lie further up, and what phones and office programs write for plain ones.
constexpr PrintedAs others[] = {
    {U'°', 0xf8}, {U'·', 0xfa}, {U'•', 0xfa}, {U'²', 0xfd}, {U'±', 0xf1},     {U'÷', 0xf6}, {U'ß', 0xe1},
    {U'×', 'x'},  {U'‘', '\''}, {U'’', '\''}, {U'´', '\''}, {U'“', '"'},      {U'”', '"'},  {U'„', '"'},
    {U'–', '-'},  {U'—', '-'},  {U'−', '-'},  {U'…', '.'},  {U'\u00a0', ' '},
};

std::uint8_t to_cp437(char32_t character)
{
    if (character < 0x80)
        return static_cast<std::uint8_t>(character);
    if (const std::size_t found = cp437_signs.find(character); found != cp437_signs.npos)
        return static_cast<std::uint8_t>(0x80 + found);
    if (const auto other = std::ranges::find(others, character, &PrintedAs::character); other != std::end(others))
        return other->byte;
    const char32_t letter = without_accents(character); // of most capitals the printer has only this
    return letter < 0x80 ? static_cast<std::uint8_t>(letter) : '?';
}

/// A name or a note must not be able to open the drawer or change the printer's settings.
std::string without_commands(std::string text)
{
    std::ranges::replace_if(text, [](unsigned char byte) { return byte < 0x20 || byte == 0x7f; }, '?');
    return text;
}

void append_line(PrinterBytes& bytes, const PrintLine& line)
{
    append(bytes, {esc, 'a', line.centered});
    append(bytes, {esc, 'E', line.bold});
    append(bytes, {gs, '!', line.double_size ? std::uint8_t{0x11} : std::uint8_t{0}});
    append(bytes, encode_cp437(without_commands(line.text)));
    append(bytes, {line_feed});
}

} // namespace

PrinterBytes encode_cp437(std::string_view text)
{
    PrinterBytes bytes;
    for (std::size_t position = 0; position < text.size();)
        bytes.push_back(to_cp437(next_character(text, position)));
    return bytes;
}

PrinterBytes drawer_pulse_bytes(int drawer_pin)
{
    constexpr std::uint8_t on_time = 25;   // × 2 ms
    constexpr std::uint8_t off_time = 250; // × 2 ms
    return {esc, 'p', drawer_pin == 5, on_time, off_time};
}

PrinterBytes render_ticket_escpos(const TicketDoc& doc, int width, bool open_drawer, int drawer_pin)
{
    PrinterBytes bytes;
    append(bytes, {esc, '@'});    // start afresh
    append(bytes, {esc, 't', 0}); // code page 437
    if (open_drawer)
        append(bytes, drawer_pulse_bytes(drawer_pin));
    for (const PrintLine& line : layout_ticket(doc, width))
        append_line(bytes, line);
    append(bytes, {gs, '!', 0});
    append(bytes, {esc, 'E', 0});
    append(bytes, {esc, 'a', 0});
    append(bytes, {line_feed, line_feed, line_feed, line_feed});
    append(bytes, {gs, 'V', 'B', 0}); // feed to the knife and cut
    return bytes;
}

} // namespace tendora
