#include "apartados/pantalla.h"

#include "servicios/pantallas.h"
#include "widgets/kit.h"

namespace tendora {

void draw_layaways_screen(App&, Ui& ui)
{
    page_title(ui, screen_name(Screen::Apartados));
}

} // namespace tendora
