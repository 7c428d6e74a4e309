/// Paying somebody: the dialog, its receipt, and the list of payments made.
#pragma once

#include "comun/nomina.h"
#include "db/pagos/pendientes.h"
#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

// Each replaces the dialog that is open.
void open_pay_dialog(App& app, const std::string& name, const PeriodPay& pay);
void open_christmas_bonus_dialog(App& app, const User& person, const PayProfile& profile);
void open_vacation_premium_dialog(App& app, const User& person, const PayProfile& profile);

void draw_payroll_list(App& app, Ui& ui, std::string_view since);

} // namespace tendora
