/// Starting a cash shift, without which no money moves.
#pragma once

#include "db/caja/caja.h"
#include "estado/app.h"
#include "gui/ui.h"

#include <optional>

namespace tendora {

/// Asks the store for the open shift. A store that cannot be read just now knows of none.
void reload_shift(App& app);

/// The open shift's id. Without one, the window "Iniciar turno" opens, the status line says why, and whoever asked
/// simply stops.
std::optional<Id> ensure_shift_started(App& app);

/// While `shift_prompt` is set and no shift is open. The next item of the region; it blocks nothing, so draw the
/// calculator and the dialogs after it.
void draw_shift_start_window(App& app, Ui& ui);

} // namespace tendora
