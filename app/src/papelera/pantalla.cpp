#include "papelera/pantalla.h"

#include "servicios/pantallas.h"
#include "widgets/kit.h"

namespace tendora {

void draw_trash_screen(App&, Ui& ui)
{
    page_title(ui, screen_name(Screen::Papelera));
}

} // namespace tendora
