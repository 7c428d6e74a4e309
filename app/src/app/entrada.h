/// Who is at the till: the first administrator of a new shop, and everybody's login after that.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// Shown while nobody is logged in.
void draw_entrance(App& app, Ui& ui);

} // namespace tendora
