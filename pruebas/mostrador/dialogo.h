/// For tests: shows a dialog as the program's frame does.
#pragma once

#include "pruebas/mostrador/mostrador.h"

#include <utility>

namespace tendora {

/// While a `Dialog` is open, draws it by `body`, which may open the next one.
template <class Dialog>
void show_dialog(App& app, Ui& ui, bool (*body)(Dialog&, App&, Ui&))
{
    if (!std::holds_alternative<Dialog>(app.modal))
        return;
    Modal taken = std::exchange(app.modal, NoDialog{});
    bool stays = true;
    modal(ui, "Diálogo", 556, [&](Ui& window) { stays = body(std::get<Dialog>(taken), app, window); });
    if (stays && std::holds_alternative<NoDialog>(app.modal))
        app.modal = std::move(taken);
}

} // namespace tendora
