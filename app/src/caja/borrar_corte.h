/// "Borrar corte": a closed shift goes into the recycle bin with all that happened in it, after two questions.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// Only an administrator gets to see it.
struct DeleteCutDialog {
    Id cut_to_delete = 0;
    bool last_warning = false; ///< the first question was answered
};
bool draw_dialog(DeleteCutDialog& dialog, App& app, Ui& ui);

} // namespace tendora
