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

/// "Cortes anteriores", newest first; each can be shown or deleted.
void draw_past_cuts(App& app, Ui& ui, std::span<const Shift> cuts, std::int64_t count);

} // namespace tendora
