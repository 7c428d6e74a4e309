#include "clientes/pantalla.h"

#include "servicios/pantallas.h"
#include "widgets/kit.h"

namespace tendora {

void draw_customers_screen(App&, Ui& ui)
{
    page_title(ui, screen_name(Screen::Clientes));
}

} // namespace tendora
