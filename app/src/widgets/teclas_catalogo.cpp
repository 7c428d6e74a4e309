#include "widgets/teclas_catalogo.h"

#include "gui/region.h"

namespace tendora {

namespace {

constexpr std::size_t without_shift = 10;
constexpr std::size_t with_keys = 19;

} // namespace

std::string format_catalogue_key(std::size_t place)
{
    if (place < without_shift)
        return std::to_string((place + 1) % 10);
    if (place < with_keys)
        return "Mayús+" + std::to_string(place - 9);
    return "";
}

std::optional<std::size_t> take_catalogue_key(Ui& ui)
{
    // From the last one: asked for without Shift, a key is found with it too.
    for (std::size_t place = with_keys; place-- > 0;) {
        const int digit = static_cast<int>(place + 1) % 10;
        if (ui.key(Key('0' + digit), {.shift = place >= without_shift, .alt = true}))
            return place;
    }
    return std::nullopt;
}

} // namespace tendora
