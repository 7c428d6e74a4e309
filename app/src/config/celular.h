/// The address under which the phones find the till.
#pragma once

#include "estado/app.h"
#include "gui/region.h"

namespace tendora {

/// Nothing where no web part runs.
void draw_page_address_card(App& app, Ui& ui);

} // namespace tendora
