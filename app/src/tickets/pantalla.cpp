/*
 * Draws the ticket list beside the details of whatever is chosen.
 */
#include "tickets/pantalla.h"

#include "estado/tickets.h"
#include "tickets/detalle.h"
#include "tickets/lista.h"
#include "widgets/lista.h"

namespace tendora {

void draw_tickets_screen(App& app, Ui& ui)
{
    const TicketsState& view = app.tickets;
    // Negating layaways keeps ticket 1 (1) apart from A-1 (-1); 0 means nothing is chosen.
    const Id shown = view.selected_layaway ? -*view.selected_layaway : view.selected_sale.value_or(0);
    list_and_detail(
        ui, {.width = 430, .of = shown}, [&](Ui& list) { draw_tickets_list(app, list); },
        [&](Ui& detail) { draw_ticket_detail(app, detail); });
}

} // namespace tendora
