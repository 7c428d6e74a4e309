/// The session of a second computer: it works on a copy of the till's data, sends what is changed on it at once,
/// and fetches a fresh copy afterwards and every four minutes. Only for an `App` that has `remote`.
///
/// The window waits for the login with its first copy, for the NIP and for a change; never for a later copy.
#pragma once

#include "estado/app.h"
#include "estado/remoto.h"
#include "gui/region.h"

#include <string>

namespace tendora {

/// In every pass, before anything is drawn.
void run_remote_session(App& app, Ui& ui);

bool has_changes_to_send(App& app); ///< the next `run_remote_session` would send them

/// "Actualizar". A download that is still running is given up.
void start_mirror_sync(App& app);

/// What has to be looked up, since an answer of the till was lost. Empty: nothing.
std::string describe_doubt(const RemoteState& remote);

/// For a form that stays open: while nobody knows whether its text is stored, saving it again is no success.
void report_saved(App& app, std::string text);

void remote_login_action(App& app); ///< "Entrar"
void save_key_action(App& app);     ///< "Guardar llave"
void send_pin_action(App& app);     ///< "Seguir"

/// Logs out like `begin_logout`; the login page then shows the message.
void end_remote_session(App& app, std::string message);

/// Part of every logout: tells the till, and drops the copy with what was not sent. Only while nothing is being
/// drawn.
void leave_the_till(App& app);

} // namespace tendora
