/// Moving between screens, and who acts on them.
#pragma once

#include "estado/app.h"

#include <string_view>

namespace tendora {

/// The person on whose behalf the current screen writes: an administrator who has authorised it, else whoever is
/// logged in, else nobody (id 0).
User get_acting_user(const App& app);

/// For what is no screen's own work, such as the money in the drawer: an authorization does not count there.
User get_logged_in_user(const App& app);

std::string_view role_word(const User& user); ///< "Administradora", "Empleado" …

/// Who may not enter gets the question for an administrator's PIN.
void open_screen(App& app, Screen screen);

/// Without asking: for screens that everybody may see, and after an administrator has said yes. An authorization
/// for another screen ends.
void go_to_screen(App& app, Screen screen);

/// Whether that screen opens without an administrator's PIN.
bool may_open(App& app, Screen screen);

/// Whether a window over the screen has the keyboard.
bool dialog_open(const App& app);

/// Logs out; the ticket in progress stays. It happens when this pass of the picture ends, so that nothing vanishes
/// under code that is still drawing.
void reset_session(App& app);

void reload_settings(App& app); ///< at the start and whenever they were changed

void set_status(App& app, std::string text);
void set_status_error(App& app, std::string text);

} // namespace tendora
