/// The tab "Bitácora": who did what, lately.
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_audit_tab(App& app, Ui& ui);

} // namespace tendora
