/// Moving between screens, and who acts on them.
#pragma once

#include "estado/app.h"

#include <string_view>

namespace tendora {

/// The person on whose behalf the current screen writes: an administrator who has authorised it, else whoever is
/// logged in, else nobody (id 0).
User get_acting_user(const App& app);

std::string_view role_word(const User& user); ///< "Administradora", "Empleado" …

std::string_view screen_name(Screen screen);

/// Who may not enter gets the question for an administrator's PIN.
void open_screen(App& app, Screen screen);

/// Without asking: for screens that everybody may see, and after an administrator has said yes. An authorization
/// for another screen ends.
void go_to_screen(App& app, Screen screen);

/// Whether that screen opens without an administrator's PIN.
bool may_open(App& app, Screen screen);

void request_logout(App& app); ///< asks first when the cash cut is missing
void reset_session(App& app);  ///< logs out; the ticket in progress stays

/// Whether the program may end now. While somebody is working and the cash cut is missing, it asks first.
bool may_close(App& app);

void reload_settings(App& app); ///< at the start and whenever they were changed

void set_status(App& app, std::string text);
void set_status_error(App& app, std::string text);

} // namespace tendora
