/// "Borrar corte": a closed shift goes into the recycle bin with all that happened in it, after two questions.
#pragma once

#include "db/caja/caja.h"
#include "db/usuarios/usuarios.h"
#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

struct DeleteCutDialog {
    static constexpr Right needs = Permission::Settings;

    Shift cut;                 ///< as it was shown
    bool last_warning = false; ///< the first question was answered
};
bool draw_dialog(DeleteCutDialog& dialog, App& app, Ui& ui);

} // namespace tendora
