#include "printer/escpos.h"

#include "comun/texto.h"

#include <algorithm>
#include <initializer_list>
#include <iterator>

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

struct Cp437Letter {
    char32_t character;
    std::uint8_t byte;
};

/// Capitals that the code page lacks lose their accent.
constexpr Cp437Letter cp437_letters[] = {
    {U'á', 0xa0}, {U'é', 0x82}, {U'í', 0xa1}, {U'ó', 0xa2}, {U'ú', 0xa3}, {U'ü', 0x81},
    {U'ñ', 0xa4}, {U'Á', 'A'},  {U'É', 0x90}, {U'Í', 'I'},  {U'Ó', 'O'},  {U'Ú', 'U'},
    {U'Ü', 0x9a}, {U'Ñ', 0xa5}, {U'¡', 0xad}, {U'¿', 0xa8}, {U'°', 0xf8}, {U'·', 0xfa},
};

std::uint8_t to_cp437(char32_t character)
{
    if (character < 0x80)
        return static_cast<std::uint8_t>(character);
    const auto letter = std::ranges::find(cp437_letters, character, &Cp437Letter::character);
    return letter == std::end(cp437_letters) ? '?' : letter->byte;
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
