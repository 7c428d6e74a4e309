#include "widgets/teclas_catalogo.h"

namespace tendora {

std::string format_catalogue_key(std::size_t place)
{
    if (place < 10)
        return std::to_string((place + 1) % 10);
    if (place < 19)
        return "Mayús+" + std::to_string(place - 9);
    return "";
}

} // namespace tendora
