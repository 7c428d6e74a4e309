/// The right side of "Créditos": one customer's balance and limit, the payment, the statement.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

void draw_credit_account_panel(App& app, Ui& ui);

} // namespace tendora
