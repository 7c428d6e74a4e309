/// The salary editor. Whoever opens it keeps its record and draws the window around it.
#pragma once

#include "db/pagos/sueldos.h"
#include "estado/app.h"
#include "estado/sueldo.h"
#include "gui/ui.h"

namespace tendora {

inline constexpr float salary_editor_width = 690; ///< of its contents

SalaryEditor make_salary_editor(std::string name, const PayProfileRow& profile);

void draw_salary_editor(SalaryEditor& editor, App& app, Ui& ui);

} // namespace tendora
