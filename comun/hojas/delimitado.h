/// Delimited text (CSV): what its bytes say, which sign separates its cells, and the cells.
#pragma once

#include "comun/hojas/celda.h"

#include <string>
#include <string_view>

namespace tendora::hojas {

std::string decode_text(std::string_view bytes); ///< UTF-8, or else ISO 8859-1
char detect_delimiter(std::string_view text);    ///< ';', tab or ',', by the first line
Rows parse_delimited_text(std::string_view text, char delimiter);

} // namespace tendora::hojas
