/// What a shift amounted to: the cut of a closed one with its receipt, and the sums of any.
#pragma once

#include "estado/app.h"
#include "estado/caja.h"
#include "gui/ui.h"

#include <span>

namespace tendora {

/// A card with the whole cut. A shift that cannot be read is no longer asked for.
void draw_shift_detail(App& app, Ui& ui, Id shift_id);

/// "Detalle del turno": cash, card, transfer and the rest, sum by sum.
void draw_cash_breakdown(Ui& ui, const CashSummary& summary);

/// "Cortes anteriores", newest first; one of them can be chosen to be shown.
void draw_past_cuts(Ui& ui, std::span<const Shift> cuts, CashCutForm& form);

} // namespace tendora
