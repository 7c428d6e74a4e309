/*
 * Reads versions from text and writes them back; one bad piece refuses the whole text.
 */
#include "actualizacion/version.h"

#include "comun/texto.h"

#include <fmt/format.h>

#include <charconv>

namespace tendora {

std::optional<Version> parse_version(std::string_view text)
{
    Version version;
    const std::vector<std::string> pieces = split(text, '.');
    if (pieces.empty() || pieces.size() > version.numbers.size())
        return std::nullopt;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        const char* const end = pieces[i].data() + pieces[i].size();
        // An empty piece, a sign or an overflow sets `ec`; the check of `ptr` refuses "2b".
        const auto read = std::from_chars(pieces[i].data(), end, version.numbers[i]);
        if (read.ec != std::errc{} || read.ptr != end)
            return std::nullopt;
    }
    return version;
}

std::string format_version(const Version& version)
{
    const auto& numbers = version.numbers;
    // Drops only a zero fourth number: 1.2 gives "1.2.0".
    return fmt::to_string(fmt::join(numbers.begin(), numbers.end() - (numbers.back() == 0), "."));
}

} // namespace tendora
