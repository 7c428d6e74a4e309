#include "creditos/pantalla.h"

#include "servicios/pantallas.h"
#include "widgets/kit.h"

namespace tendora {

void draw_credits_screen(App&, Ui& ui)
{
    page_title(ui, screen_name(Screen::Creditos));
}

} // namespace tendora
