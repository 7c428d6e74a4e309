/// Who acts at the till, and what they must be allowed to for a window to show.
#pragma once

#include "db/base/tipos.h"

#include <optional>

namespace tendora {

struct App;
enum class Permission; // db/usuarios/usuarios.h

/// The person on whose behalf the current screen writes: an administrator who has authorised it, else whoever is
/// logged in, else nobody (id 0).
User get_acting_user(const App& app);

/// For what is no screen's own work, such as the money in the drawer: an authorization does not count there.
User get_logged_in_user(const App& app);

using Right = std::optional<Permission>;
inline constexpr Right everybody = std::nullopt;

/// Whether whoever acts has it. One that cannot be read is none.
bool has_right(App& app, Right right);

} // namespace tendora
