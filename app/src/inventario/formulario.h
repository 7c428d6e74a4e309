/// Both forms of this screen stand in one line.
#pragma once

#include "widgets/formulario.h"

namespace tendora {

inline FormRow inventory_form_row(const Ui& card)
{
    constexpr float narrow = 320;
    return card.avail().x < narrow ? FormRow{.pt = 15, .caption_width = 80} : FormRow{.caption_width = 140};
}

} // namespace tendora
