/// The card in which a user is made, changed or deleted.
#pragma once

#include "estado/app.h"

namespace tendora {

void draw_user_editor(App& app, Ui& ui); ///< while `app.users.editor` is there

} // namespace tendora
