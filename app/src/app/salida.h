/// How a session ends: because somebody leaves, or because they no longer work here.
#pragma once

#include "estado/app.h"

namespace tendora {

void request_logout(App& app); ///< asks first when the cash cut is missing

/// Whether the program may end now. While somebody is working and the cash cut is missing, it asks first.
bool may_close(App& app);

/// The session ends now. Only while nothing is being drawn; elsewhere see `begin_logout`.
void complete_logout(App& app);

/// The logged-in and the authorizing user are always what the store says of them now, whoever has changed it.
/// Only while nothing is being drawn.
void follow_staff_changes(App& app);

} // namespace tendora
