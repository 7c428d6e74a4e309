/// Delimited text (CSV): what its bytes say, which sign separates its cells, and the cells.
#pragma once

#include "comun/hojas/celda.h"

#include <string>
#include <string_view>

namespace tendora::hojas {

/// What the bytes from 0x80 to 0x9F mean: control characters in ISO 8859-1, signs such as € and ’ in Windows-1252.
enum class Alphabet { Iso8859_1, Windows1252 };

std::string decode_text(std::string_view bytes, Alphabet other); ///< UTF-8, or else that one
char detect_delimiter(std::string_view text); ///< ';', tab or ',', by the first line that has any of them
Rows parse_delimited_text(std::string_view text, char delimiter);

} // namespace tendora::hojas
