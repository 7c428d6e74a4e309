#include "config/pantalla.h"

#include "servicios/pantallas.h"
#include "widgets/kit.h"

namespace tendora {

void draw_settings_screen(App&, Ui& ui)
{
    page_title(ui, screen_name(Screen::Configuracion));
}

} // namespace tendora
