/// The money that moved in a shift: withdrawals and deposits, which are made and undone here, and everything.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// "Retiros e ingresos" of the open shift, oldest first.
void draw_cash_movements_card(App& app, Ui& ui, Id shift_id);

/// "Movimientos de dinero del turno", newest first.
void draw_shift_movements_table(App& app, Ui& ui, Id shift_id);

} // namespace tendora
