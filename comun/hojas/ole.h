/// Compound files: the small file system in which xls workbooks are stored.
#pragma once

#include "comun/error.h"

#include <initializer_list>
#include <string>
#include <string_view>

namespace tendora::hojas {

/// The content of the first of these streams that lies in the root folder. Names are ASCII, their case doesn't
/// matter.
Result<std::string> read_ole_stream(std::string_view file, std::initializer_list<std::string_view> names);

} // namespace tendora::hojas
