/// What the screen "Configuración" remembers.
#pragma once

namespace tendora {

enum class SettingsTab { General, Permisos, Categorias, Sueldos, Importar, Respaldos, Bitacora };

struct SettingsState {
    SettingsTab settings_tab = SettingsTab::General;
};

} // namespace tendora
