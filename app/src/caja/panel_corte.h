/// The card "Corte de caja" of the open shift.
#pragma once

#include "estado/app.h"
#include "estado/caja.h"
#include "gui/ui.h"

namespace tendora {

void draw_cash_cut_panel(App& app, Ui& ui, const Shift& shift, const CashSummary& summary);

} // namespace tendora
