/// An administrator who is not in the shop approves from a phone.
#pragma once

#include "estado/app.h"
#include "estado/permiso.h"
#include "gui/ui.h"

namespace tendora {

/// The phone's half of an approval: the button that asks, the wait, and why it came to nothing. Gives the
/// administrator once, when a grant for this very `action` arrives; it is in the audit log by then. Whoever is
/// logged in asks, also on a screen that an administrator has opened for them. The answer waits while `typed_pin`
/// holds a part of the other half: the rest of it would go to whatever lies below the window.
std::optional<User> request_phone_permission(App& app, Ui& ui, std::string_view typed_pin, PhoneRequestState& phone,
                                             std::string_view action, bool enabled = true);

/// Ends an authorization that was withdrawn from a phone, and takes one that has ended off the phones. Returns
/// whether the screen has changed.
bool follow_phone_permission(App& app);

} // namespace tendora
