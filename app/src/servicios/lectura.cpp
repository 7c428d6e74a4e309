#include "servicios/lectura.h"

#include "gui/window.h"
#include "servicios/sesion.h"

namespace tendora {

void report_failed_read(App& app, const AppError& error)
{
    if (app.status)
        return;
    set_status_error(app, display_app_error(error));
    wake(); // this picture's status line may be drawn already
}

} // namespace tendora
