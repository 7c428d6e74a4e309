#include "reportes/pantalla.h"

#include "servicios/pantallas.h"
#include "widgets/kit.h"

namespace tendora {

void draw_reports_screen(App&, Ui& ui)
{
    page_title(ui, screen_name(Screen::Reportes));
}

} // namespace tendora
