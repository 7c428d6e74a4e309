#include "pagos/pantalla.h"

#include "servicios/pantallas.h"
#include "widgets/kit.h"

namespace tendora {

void draw_payments_screen(App&, Ui& ui)
{
    page_title(ui, screen_name(Screen::Pagos));
}

} // namespace tendora
