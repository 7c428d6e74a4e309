/// What only a second computer shows: its login page, its part of the top bar, and the question for the NIP.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_remote_login_page(App& app, Ui& ui);

/// Over the screens, when the till wants the NIP again.
void draw_remote_pin_window(App& app, Ui& ui);

/// In the top bar: how old the data are, and "Actualizar". Shorter where it would be wider than `room`.
void draw_connection(App& app, Ui& bar, float room);
float connection_width(const App& app, const Ui& bar, float room);

/// Continues the top bar downward while something is wrong: the reasons are too long for its one line.
void draw_connection_problem(App& app, Ui& ui);

void stage_connection_scenes(App& app);

} // namespace tendora
