#include "tickets/pantalla.h"

#include "servicios/pantallas.h"
#include "widgets/kit.h"

namespace tendora {

void draw_tickets_screen(App&, Ui& ui)
{
    page_title(ui, screen_name(Screen::Tickets));
}

} // namespace tendora
