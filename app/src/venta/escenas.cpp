/*
 * Puts the sale into chosen situations so that its screen can be pictured. stage_sale_scenes rings
 * up a sample ticket first, and the wanted scenes then change or use that cart, so their order
 * matters. A single dialog may be opened last, according to the wanted screen.
 */
#include "servicios/escenas.h"

#include "db/caja/caja.h"
#include "db/ventas/ventas.h"
#include "estado/venta.h"
#include "printer/recibos.h"
#include "servicios/comprobante.h"
#include "servicios/sesion.h"
#include "venta/carrito.h"
#include "venta/cobro.h"
#include "venta/descuento.h"
#include "venta/pantalla.h"
#include "venta/telefono.h"

namespace tendora {

namespace {

// With no categories the ticket stays empty, with one or two it gets only the first, and from
// three on also the second, with a discount.
void ring_up_sample_ticket(App& app)
{
    const std::vector<Category> categories = list_categories(app.db, false).value_or(std::vector<Category>{});
    app.sale.cart = {};
    if (categories.empty())
        return;
    add_category_piece(app, categories[0], 2);
    if (categories.size() < 3)
        return;
    add_category_piece(app, categories[1]);
    app.sale.cart.items[1].discount = 20'00;
}

/// Often enough for a provisional tile each.
void sell_at_free_prices(App& app)
{
    if (!app.user || !app.shift)
        return;
    for (const auto& [qty, price] : {std::pair<int, Cents>{9, 85'00}, {7, 45'00}, {8, 30'00}}) {
        // Each sale is one free-price line paid exactly: 9 pieces at 85.00 are handed over as
        // 765.00.
        const Cart cart{.items = {{.description = std::string(free_piece_name), .qty = qty, .price = price}}};
        (void)register_simple_sale(app.db, *app.user, app.shift->id, cart, qty * price, 0);
    }
}

void show_sold_ticket(App& app)
{
    const Cart& cart = app.sale.cart;
    show_post_sale_dialog(app, {.title = "Venta registrada",
                                .lines = {"Ticket 128 · Total $290.00"},
                                .highlight = std::pair(std::string("Cambio: $210.00"), color::green),
                                .receipt = new_sale_ticket_doc(app.settings, get_logged_in_user(app).name, "VENTA",
                                                               128, cart.items, cart.discount),
                                .phone = "55 5550 0142"});
}

} // namespace

void stage_sale_scenes(App& app)
{
    ring_up_sample_ticket(app);
    if (scene_wanted("TENDORA_PROVISIONAL"))
        sell_at_free_prices(app);
    if (scene_wanted("TENDORA_CAMBIO")) {
        // The cart has to be empty, because the cart panel drops last_change as soon as the ticket
        // has a line.
        app.sale.cart = {};
        app.sale.last_change = LastChange{.change = 290'00, .received = 500'00, .total = 210'00};
    }
    if (scene_wanted("TENDORA_WHATSAPP"))
        show_sold_ticket(app);
    const std::optional<std::string> wanted = wanted_screen();
    if (wanted == "pago")
        app.modal = ChargeDialog{.cash_received = "500"};
    else if (wanted == "descuento")
        app.modal = DiscountDialog{};
    else if (wanted == "telefono")
        app.modal = PhoneCustomerDialog{.phone = "6145550199"};
}

} // namespace tendora
