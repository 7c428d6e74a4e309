/*
 * Fills the database and the state for pictures of the customer screens, chosen by the name that
 * wanted_screen returns. Four names call for a customer with a purchase; two of these also need a
 * second customer who looks like the same person.
 */
#include "servicios/escenas.h"

#include "clientes/pantalla.h"
#include "db/caja/caja.h"
#include "db/ventas/ventas.h"
#include "estado/clientes.h"
#include "estado/venta.h"
#include "servicios/enlaces.h"
#include "servicios/sesion.h"

namespace tendora {

namespace {

/// One who has just bought enough to earn a reward, and is at the till and in the profile.
Result<void> stage_good_customer(App& app)
{
    constexpr Cents price = 5'200'00;
    const User user = get_acting_user(app);
    const Id id = TRY(register_customer_by_phone(app.db, user, "Begoña Ibáñez Núñez", "6145550142"));
    const std::optional<Shift> shift = TRY(get_open_shift(app.db));
    // Without an open shift nothing can be sold: the customer stays registered, but no profile is
    // opened, and this still counts as success.
    if (!shift)
        return {};
    const Cart cart{.items = {new_cart_line(std::nullopt, "Prenda", price)}};
    TRY(register_cash_sale(app.db, user, shift->id, cart, {.cash = price, .customer_id = id}));
    // Read after the sale, so that the summary takes the purchase into account.
    app.sale.sale_customer = TRY(get_wallet_summary(app.db, id));
    const Customer customer = TRY(require_customer(app.db, id));
    show_profile(app, customer);
    return {};
}

} // namespace

void stage_customers_scenes(App& app)
{
    const std::optional<std::string> wanted = wanted_screen();
    const bool with_twin = wanted == "perfil" || wanted == "avisomonedero";
    if (with_twin || wanted == "monedero" || wanted == "telefono")
        (void)stage_good_customer(app);
    if (with_twin) {
        (void)insert_demo_customer(app.db, "Begoña I.", "614-555-0142");
        // Set after the staging above, so this has the last word on which screen is shown.
        app.screen = wanted == "perfil" ? Screen::Clientes : Screen::Avisos;
    }
}

} // namespace tendora
