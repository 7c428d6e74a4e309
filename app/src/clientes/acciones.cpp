/*
 * Carries out what is asked for in the open customer profile: saving, deleting, merging and
 * correcting the wallet, and keeping the form in step with the stored row. The four actions need
 * app.customers.customer_form to be set, and hand the acting user to the database function, which
 * may refuse. After a refusal the typed text stays as it was, so that it can be changed and sent
 * again.
 */
#include "clientes/acciones.h"

#include "db/clientes/creditos.h"
#include "db/monedero/monedero.h"
#include "estado/seguir.h"
#include "servicios/remoto.h"
#include "servicios/sesion.h"
#include "widgets/campos.h"

#include <fmt/format.h>

namespace tendora {

void follow_stored_customer(CustomerForm& form, const Customer& stored)
{
    if (stored == form.stored)
        return;
    // Each call gets the old stored value next to the new one, which is how an untouched field is
    // told from a typed one. If "Ana" was stored and the field says "Ana B.", a new stored name
    // leaves the field alone.
    follow_row(form.name, form.stored.name, stored.name);
    follow_row(form.phone, form.stored.phone, stored.phone);
    follow_row(form.address, form.stored.address, stored.address);
    follow_row(form.notes, form.stored.notes, stored.notes);
    follow_amount(form.limit_text, form.stored.credit_limit, stored.credit_limit);
    // Comes last, because the calls above still compare with the old values.
    form.stored = stored;
}

void save_profile(App& app)
{
    CustomerForm& form = *app.customers.customer_form;
    const std::optional<Cents> limit = parse_optional_money(form.limit_text);
    if (!limit) {
        form.error = "Límite no válido.";
        return;
    }
    const Customer typed{form.id, form.name, form.phone, form.address, form.notes, *limit};
    const auto id = save_customer(app.db, get_acting_user(app), typed);
    if (!id) {
        form.error = display_app_error(id.error());
        app.status.reset(); // "guardado", of an earlier time
        return;
    }
    // A new customer gets the id here; deleting, merging and wallet corrections use it from now
    // on.
    form.id = *id;
    form.stored = typed; // from here on the form follows the store again
    form.error.clear();
    report_saved(app, "Cliente guardado.");
}

void delete_profile(App& app)
{
    std::optional<CustomerForm>& form = app.customers.customer_form;
    if (const auto deleted = delete_customer(app.db, get_acting_user(app), form->id); !deleted)
        return set_status_error(app, display_app_error(deleted.error()));
    // Only after success: a refused deletion leaves the profile open.
    form.reset();
    set_status(app, "Cliente borrado.");
}

void merge_into_profile(App& app, const CustomerName& other)
{
    const CustomerForm& form = *app.customers.customer_form;
    if (const auto merged = merge_customers(app.db, get_acting_user(app), form.id, other.id); !merged)
        return set_status_error(app, display_app_error(merged.error()));
    set_status(app, fmt::format("{} quedó unido a {}.", other.name, form.name));
}

void correct_wallet(App& app, Cents amount)
{
    CustomersState& state = app.customers;
    // Looks at the raw text, since the amount passed in was parsed with the decimal comma ignored.
    // It has to stop here, before anything is written to the wallet.
    if (std::string refused = refuse_decimal_comma({state.wallet_fix_amount}); !refused.empty())
        return set_status_error(app, std::move(refused));
    const auto corrected =
        adjust_wallet(app.db, get_acting_user(app), state.customer_form->id, amount, state.wallet_fix_reason);
    if (!corrected)
        return set_status_error(app, display_app_error(corrected.error()));
    // Emptied only once the correction is stored, so that a second click cannot repeat it.
    state.wallet_fix_amount.clear();
    state.wallet_fix_reason.clear();
    set_status(app, "Monedero corregido.");
}

} // namespace tendora
