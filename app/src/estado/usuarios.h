/// What the screen "Usuarios" remembers.
#pragma once

namespace tendora {

struct UsersState {};

} // namespace tendora
