/// The program's icon, 256 × 256, as a PNG that is part of the program.
#pragma once

#include <span>

namespace tendora {

std::span<const unsigned char> program_icon();

} // namespace tendora
