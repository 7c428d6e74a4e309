#include "avisos/pantalla.h"

#include "servicios/pantallas.h"
#include "widgets/kit.h"

namespace tendora {

void draw_alerts_screen(App&, Ui& ui)
{
    page_title(ui, screen_name(Screen::Avisos));
}

} // namespace tendora
