/// The address under which the phones find the till.
#pragma once

#include "estado/app.h"
#include "gui/region.h"

namespace tendora {

/// Nothing where no web part runs.
void draw_page_address_card(App& app, Ui& ui);

bool has_new_page_address(const App& app);

/// Only a new one, since the phones' server starts again with it.
Result<void> save_page_address(App& app);

} // namespace tendora
