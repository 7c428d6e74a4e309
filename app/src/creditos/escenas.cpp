#include "servicios/escenas.h"

#include "creditos/pantalla.h"
#include "db/clientes/clientes.h"
#include "estado/creditos.h"

namespace tendora {

void stage_credits_scenes(App& app)
{
    if (!wanted_screen())
        return;
    const auto oldest_debt = list_customers(app.db, "", 1, true);
    if (!oldest_debt || oldest_debt->empty())
        return;
    CreditsState& state = app.credits;
    state.credit_selected = state.limit_edit_customer = oldest_debt->front().id;
    if (scene_wanted("TENDORA_LIMITE"))
        state.limit_edit_text = "2,000.00";
}

} // namespace tendora
