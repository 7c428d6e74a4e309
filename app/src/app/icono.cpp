/*
 * Builds icono.png into the program's read-only data and hands it out as a span between two
 * labels.
 */
#include "app/icono.h"

// The assembler reads the file while the program is built, so icono.png must be on its include
// path then; nothing is read from disk at run time.
__asm__(R"(
    .pushsection .rodata
    .global tendora_icon
    .global tendora_icon_end
tendora_icon:
    .incbin "icono.png"
tendora_icon_end:
    .popsection
)");

extern "C" const unsigned char tendora_icon[];
extern "C" const unsigned char tendora_icon_end[];

namespace tendora {

std::span<const unsigned char> program_icon()
{
    return {tendora_icon, tendora_icon_end};
}

} // namespace tendora
