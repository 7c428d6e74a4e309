/// Who is at the till: the first administrator of a new shop, and everybody's login after that.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

#include <cstddef>

namespace tendora {

/// Shown while nobody is logged in.
void draw_entrance(App& app, Ui& ui);

void login_with_pin(App& app);     ///< "Entrar"
void create_first_admin(App& app); ///< "Comenzar"

/// What every login does, once `app.user` is set.
void handle_login_success(App& app, std::size_t pin_length);

} // namespace tendora
