#include "clientes/acciones.h"

#include "db/clientes/creditos.h"
#include "db/monedero/monedero.h"
#include "servicios/sesion.h"

#include <fmt/format.h>

namespace tendora {

namespace {

void follow(std::string& text, const std::string& before, const std::string& now)
{
    if (text == before)
        text = now;
}

/// A link opens the profile of a deleted customer too. Deleted again, they would lie in the bin twice; merged into,
/// they would take the other's debt out of every list.
Result<void> require_in_book(Db& db, Id id)
{
    if (!TRY(is_customer_active(db, id)))
        return std::unexpected(make_customer_not_found_error());
    return {};
}

Result<void> delete_from_book(Db& db, const User& user, Id id)
{
    TRY(require_in_book(db, id));
    return delete_customer(db, user, id);
}

Result<void> merge_in_book(Db& db, const User& user, Id keep_id, Id other_id)
{
    TRY(require_in_book(db, keep_id));
    return merge_customers(db, user, keep_id, other_id);
}

} // namespace

void follow_stored_customer(CustomerForm& form, const Customer& stored)
{
    if (stored == form.stored)
        return;
    follow(form.name, form.stored.name, stored.name);
    follow(form.phone, form.stored.phone, stored.phone);
    follow(form.address, form.stored.address, stored.address);
    follow(form.notes, form.stored.notes, stored.notes);
    if (stored.credit_limit != form.stored.credit_limit &&
        parse_credit_limit(form.limit_text) == form.stored.credit_limit)
        form.limit_text = format_cents_plain(stored.credit_limit);
    form.stored = stored;
}

void save_profile(App& app)
{
    CustomerForm& form = *app.customers.customer_form;
    const std::optional<Cents> limit = parse_credit_limit(form.limit_text);
    if (!limit) {
        form.error = "Límite no válido.";
        return;
    }
    const auto id = save_customer(app.db, get_acting_user(app),
                                  {form.id, form.name, form.phone, form.address, form.notes, *limit});
    if (!id) {
        form.error = display_app_error(id.error());
        return;
    }
    form.id = *id;
    form.error.clear();
    set_status(app, "Cliente guardado.");
}

void delete_profile(App& app)
{
    std::optional<CustomerForm>& form = app.customers.customer_form;
    if (const auto deleted = delete_from_book(app.db, get_acting_user(app), form->id); !deleted)
        return set_status_error(app, display_app_error(deleted.error()));
    form.reset();
    set_status(app, "Cliente borrado.");
}

void merge_into_profile(App& app, const CustomerName& other)
{
    const CustomerForm& form = *app.customers.customer_form;
    if (const auto merged = merge_in_book(app.db, get_acting_user(app), form.id, other.id); !merged)
        return set_status_error(app, display_app_error(merged.error()));
    set_status(app, fmt::format("{} quedó unido a {}.", other.name, form.name));
}

void correct_wallet(App& app, Cents amount)
{
    CustomersState& state = app.customers;
    const auto corrected =
        adjust_wallet(app.db, get_acting_user(app), state.customer_form->id, amount, state.wallet_fix_reason);
    if (!corrected)
        return set_status_error(app, display_app_error(corrected.error()));
    state.wallet_fix_amount.clear();
    state.wallet_fix_reason.clear();
    set_status(app, "Monedero corregido.");
}

} // namespace tendora
