/// The tab "Categorías": the letter of each.
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_categories_tab(App& app, Ui& ui);

} // namespace tendora
