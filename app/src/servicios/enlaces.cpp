#include "servicios/enlaces.h"

#include "estado/apartados.h"
#include "estado/clientes.h"
#include "estado/creditos.h"
#include "estado/tickets.h"
#include "servicios/sesion.h"

namespace tendora {

void select_ticket(App& app, Id sale_id)
{
    app.tickets.clear_selection();
    app.tickets.selected_sale = sale_id;
}

void open_customer_profile(App& app, Id customer_id)
{
    const auto customer = require_customer(app.db, customer_id);
    if (!customer)
        return;
    app.customers.customer_search = customer->name;
    app.customers.show_profile(*customer);
    go_to_screen(app, Screen::Clientes);
}

void open_credit_account(App& app, Id customer_id)
{
    app.credits.credit_selected = customer_id;
    app.credits.credit_search.clear();
    go_to_screen(app, Screen::Creditos);
}

void open_layaway(App& app, std::optional<Id> customer_id, std::optional<Id> layaway_id, LayawayFilter tab)
{
    app.layaways.layaway_customer = customer_id;
    app.layaways.layaway_filter = tab;
    app.layaways.select(layaway_id);
    go_to_screen(app, Screen::Apartados);
}

} // namespace tendora
