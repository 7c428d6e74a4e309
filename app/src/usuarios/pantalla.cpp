#include "usuarios/pantalla.h"

#include "servicios/pantallas.h"
#include "widgets/kit.h"

namespace tendora {

void draw_users_screen(App&, Ui& ui)
{
    page_title(ui, screen_name(Screen::Usuarios));
}

} // namespace tendora
