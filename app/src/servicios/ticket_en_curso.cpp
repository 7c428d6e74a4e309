#include "servicios/ticket_en_curso.h"

#include "estado/venta.h"
#include "servicios/sesion.h"

#include <utility>

namespace tendora {

void save_undo_snapshot(App& app, std::string label)
{
    app.sale.undo_snapshot = UndoSnapshot{std::move(label), app.sale.cart};
}

void apply_undo(App& app)
{
    std::optional<UndoSnapshot> snapshot = std::exchange(app.sale.undo_snapshot, std::nullopt);
    if (!snapshot)
        return;
    app.sale.cart = std::move(snapshot->cart);
    app.sale.renaming_line.reset();
    set_status(app, "Se deshizo: " + snapshot->label);
}

void begin_exchange(App& app, ExchangeReturn exchange)
{
    if (!app.sale.cart.items.empty())
        save_undo_snapshot(app, "ticket en curso");
    app.sale.cart = {};
    app.sale.pending_exchange = std::move(exchange);
    go_to_screen(app, Screen::Cobrar);
    app.focus_price_entry = true;
    set_status(app, "Agrega lo que se lleva el cliente y cobra; el saldo a favor ya está aplicado.");
}

} // namespace tendora
