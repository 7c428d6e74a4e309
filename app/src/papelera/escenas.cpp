/*
 * Fills the trash through the ordinary delete and restore calls, and only when its screen is the
 * wanted one. Their failures are ignored and merely leave fewer entries.
 */
#include "servicios/escenas.h"

#include "db/papelera/papelera.h"
#include "db/papelera/restaurar.h"
#include "db/ventas/cancelacion.h"
#include "estado/papelera.h"
#include "papelera/pantalla.h"
#include "servicios/sesion.h"

#include <tuple>

namespace tendora {

/// Three tickets were deleted, and the first of them has come back.
void stage_trash_scenes(App& app)
{
    if (wanted_screen() != "papelera")
        return;
    go_to_screen(app, Screen::Papelera);
    const User user = get_acting_user(app);
    if (const auto sales = list_latest_sales(app.db, 3))
        for (const Sale& sale : *sales)
            std::ignore = delete_ticket(app.db, user, sale.id);
    if (const auto entries = list_trash(app.db, 10); entries && !entries->empty())
        std::ignore = restore_from_trash(app.db, user, entries->back().id);
    // The other filter would hide the entry that was just restored.
    app.trash.trash_filter = TrashFilter::All;
}

} // namespace tendora
