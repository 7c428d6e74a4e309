/// Links between screens: each shows one record on its own screen, as if it had been chosen there.
#pragma once

#include "db/apartados/apartados.h"
#include "db/clientes/clientes.h"
#include "estado/app.h"

#include <optional>

namespace tendora {

/// Chooses it on "Tickets", as a click on its row does. A link goes there afterwards, with `go_to_screen`.
void select_ticket(App& app, Id sale_id);

/// In place of the profile that is open, and of its questions. A customer with id 0 is a new one.
void show_profile(App& app, const Customer& customer);

/// "Clientes", with the name in its search. Nothing happens when the customer cannot be read.
void open_customer_profile(App& app, Id customer_id);

/// "Créditos", without a search.
void open_credit_account(App& app, Id customer_id);

/// "Apartados", on that tab. Without a layaway it shows the customer's first; without a customer, the layaway's.
void open_layaway(App& app, std::optional<Id> customer_id, std::optional<Id> layaway_id,
                  LayawayFilter tab = LayawayFilter::All);

} // namespace tendora
