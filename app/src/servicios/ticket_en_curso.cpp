#include "servicios/ticket_en_curso.h"

#include "db/base/abrir.h"
#include "estado/venta.h"
#include "servicios/sesion.h"

#include <fmt/format.h>

#include <utility>

namespace tendora {

void recover_draft(App& app)
{
    app.sale.cart = app.sale.saved_draft = parse_draft(load_draft(app.db).value_or(""));
}

void keep_draft(App& app)
{
    SaleState& sale = app.sale;
    if (app.mode != Mode::Till || sale.cart == sale.saved_draft)
        return;
    sale.saved_draft = sale.cart;
    if (const Result<void> saved = save_draft(app.db, format_draft(sale.cart)); !saved)
        set_status_error(app, display_app_error(saved.error()));
}

void keep_pieces_after_restore(App& app)
{
    Cart pieces = std::move(app.sale.cart);
    app.sale = {};
    recover_draft(app);
    app.sale.cart = std::move(pieces);
}

void announce_recovered_ticket(App& app)
{
    const Cart& cart = app.sale.cart;
    if (!cart.items.empty())
        set_status(app, fmt::format("Se recuperó el ticket en curso ({} piezas, {}).", count_pieces(cart.items),
                                    format_money(cart_total(cart).net)));
}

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
    app.sale.renaming_line.reset();
    app.sale.pending_exchange = std::move(exchange);
    go_to_screen(app, Screen::Cobrar);
    app.focus_price_entry = true;
    set_status(app, "Agrega lo que se lleva el cliente y cobra; el saldo a favor ya está aplicado.");
}

} // namespace tendora
