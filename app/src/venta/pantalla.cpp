#include "venta/pantalla.h"

#include "servicios/pantallas.h"
#include "widgets/kit.h"

namespace tendora {

void draw_sale_screen(App&, Ui& ui)
{
    page_title(ui, screen_name(Screen::Cobrar));
}

} // namespace tendora
