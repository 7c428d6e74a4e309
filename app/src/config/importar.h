/// The tab "Importar": customers, layaways and prices out of another program's files.
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_import_tab(App& app, Ui& ui);

/// Whatever the screen: a file dropped on the window is offered in this tab.
void take_dropped_file(App& app, Ui& ui);

} // namespace tendora
