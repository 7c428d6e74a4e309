/// What the screen "Configuración" remembers.
#pragma once

namespace tendora {

struct SettingsState {};

} // namespace tendora
