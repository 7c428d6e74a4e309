/// Moving between screens, and who acts on them.
#pragma once

#include "estado/app.h"
#include "estado/derecho.h"

#include <string_view>

namespace tendora {

class Context;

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

/// Seconds without input before this picture. What wakes a sleeping computer comes too late to count.
double count_idle_time(App& app, const Context& context);

/// Without asking. The session ends with this pass of the picture, so that nothing vanishes under code that is
/// still drawing; the ticket in progress stays.
void begin_logout(App& app);

void reload_settings(App& app); ///< at the start and whenever they were changed

void set_status(App& app, std::string text);
void set_status_error(App& app, std::string text);

} // namespace tendora
