/*
 * Prepares the state of another screen so that it shows one given record, and then goes there.
 * `select_ticket` and `show_profile` only set the state, and the caller changes the screen.
 */
#include "servicios/enlaces.h"

#include "estado/apartados.h"
#include "estado/clientes.h"
#include "estado/creditos.h"
#include "estado/tickets.h"
#include "servicios/formularios.h"
#include "servicios/sesion.h"

namespace tendora {

void select_ticket(App& app, Id sale_id)
{
    // Cleared first, so that clearing cannot undo the new choice.
    app.tickets.clear_selection();
    app.tickets.selected_sale = sale_id;
}

void show_profile(App& app, const Customer& customer)
{
    // The fields are copies to edit, while `stored` keeps the customer as it was handed in. A new
    // customer starts with an empty limit instead of a zero.
    open_form(app, app.customers.customer_form,
              {.id = customer.id,
               .name = customer.name,
               .phone = customer.phone,
               .address = customer.address,
               .notes = customer.notes,
               .limit_text = customer.id ? format_cents_plain(customer.credit_limit) : "",
               .stored = customer});
    // A deletion or merge question left open would otherwise stand beside a different customer.
    app.customers.customer_delete_open = false;
    app.customers.merge_candidate.reset();
}

void open_customer_profile(App& app, Id customer_id)
{
    // Read before anything is changed, so a failure leaves search, profile and screen as they
    // were.
    const auto customer = require_customer(app.db, customer_id);
    if (!customer)
        return;
    app.customers.customer_search = customer->name;
    show_profile(app, *customer);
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
