/// The tab "Sueldos": what each person earns.
#pragma once

#include "estado/app.h"
#include "estado/sueldo.h"

namespace tendora {

void draw_salaries_tab(App& app, Ui& ui);

/// The window "Sueldo de …".
void open_salary_dialog(App& app, SalaryEditor editor);

} // namespace tendora
