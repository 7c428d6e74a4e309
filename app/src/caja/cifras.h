/// How the cash screen shows money. Some amounts stay hidden until somebody asks for them, for half a minute.
#pragma once

#include "db/caja/caja.h"
#include "estado/app.h"
#include "gui/ui.h"

#include <string>

namespace tendora {

std::string format_hidden_money(const App& app, const Ui& ui, Cents amount); ///< "$ •••" while hidden

/// The eye that shows and hides them.
void draw_amounts_toggle(App& app, Ui& ui);

/// Counted minus expected, in words. Within the tolerance of the cut it fits, however far off.
std::string format_cut_difference(Cents difference);
Color cut_difference_color(Cents difference);

} // namespace tendora
