/*
 * Turns raw little-endian values shared by the binary formats into UTF-8 text, numbers and error
 * names; unknown error codes fall back to "#N/A".
 */
#include "comun/hojas/binario.h"

#include "comun/texto.h"

#include <bit>

static_assert(std::endian::native == std::endian::little);

namespace tendora::hojas {

std::string utf16_to_utf8(std::string_view bytes)
{
    std::string text;
    char32_t high_surrogate = 0;
    // An odd last byte is cut off first, as the reader would turn it into a zero unit.
    for (ByteReader reader(bytes.substr(0, bytes.size() / 2 * 2)); !reader.at_end();) {
        const char32_t unit = reader.read<std::uint16_t>();
        if (unit >= 0xD800 && unit < 0xDC00) {
            high_surrogate = unit;
        } else if (unit >= 0xDC00 && unit < 0xE000) {
            // A surrogate without its partner is dropped. D83D then DE00 gives 0x10000 + (0x3D <<
            // 10) + 0x200 = 0x1F600.
            if (high_surrogate != 0)
                append_character(text, 0x10000 + ((high_surrogate - 0xD800) << 10) + (unit - 0xDC00));
            high_surrogate = 0;
        } else {
            append_character(text, unit);
            high_surrogate = 0;
        }
    }
    return text;
}

void append_utf16_unit(std::string& bytes, std::uint16_t unit)
{
    bytes += static_cast<char>(unit & 0xFF);
    bytes += static_cast<char>(unit >> 8);
}

double unpack_number(std::uint32_t packed)
{
    const bool is_hundredths = packed & 1;
    const bool is_whole = packed & 2;
    // The signed shift keeps the sign and drops both flag bits: 4939 is 1234 * 4 + 3, so 1234
    // hundredths, 12.34. Otherwise the flags are cleared and the lower half of the double is zero.
    const double number = is_whole ? static_cast<std::int32_t>(packed) >> 2
                                   : std::bit_cast<double>(std::uint64_t{packed & ~3U} << 32);
    return is_hundredths ? number / 100 : number;
}

std::string_view error_name(std::uint8_t code)
{
    switch (code) {
    case 0x00:
        return "#NULL!";
    case 0x07:
        return "#DIV/0!";
    case 0x0F:
        return "#VALUE!";
    case 0x17:
        return "#REF!";
    case 0x1D:
        return "#NAME?";
    case 0x24:
        return "#NUM!";
    default:
        return "#N/A";
    }
}

} // namespace tendora::hojas
