/*
 * Carries out what the buttons of a shown ticket or layaway ask for. Reprints, cancellations and
 * deletions go to the store first, and touch the view, the printer or the drawer only once it has
 * agreed. Changes are made in the name of get_acting_user, who may be an approving administrator,
 * while the printed papers name whoever is logged in.
 */
#include "tickets/acciones.h"

#include "db/apartados/apartados.h"
#include "db/ventas/cancelacion.h"
#include "estado/tickets.h"
#include "printer/venta.h"
#include "servicios/cajon.h"
#include "servicios/impresion.h"
#include "servicios/sesion.h"
#include "servicios/ticket_en_curso.h"
#include "servicios/turno.h"

#include <fmt/format.h>

namespace tendora {

namespace {

void report_deletion(App& app, const Result<void>& deleted, std::string success)
{
    if (!deleted)
        return set_status_error(app, display_app_error(deleted.error()));
    // After a failure the selection stays, so the user still sees what could not be deleted.
    app.tickets.clear_selection();
    set_status(app, std::move(success));
}

} // namespace

void reprint_ticket(App& app, Id sale_id)
{
    const Result<SaleDetail> ticket = require_sale(app.db, sale_id);
    if (!ticket)
        return set_status_error(app, display_app_error(ticket.error()));
    print_on_request(app, build_ticket_copy(app.settings, get_logged_in_user(app).name, *ticket));
}

std::string describe_refund(const Refund& refund)
{
    std::string parts;
    // Skips amounts of zero and joins the rest: 100'50 in cash and 50'25 on the card give "$100.50
    // en efectivo y $50.25 a la tarjeta".
    const auto add = [&](Cents amount, std::string_view where) {
        if (amount > 0)
            parts += fmt::format("{}{} {}", parts.empty() ? "" : " y ", format_money(amount), where);
    };
    add(refund.cash, "en efectivo");
    add(refund.card, "a la tarjeta");
    add(refund.transfer, "por transferencia");
    add(refund.wallet, "a su monedero");
    if (parts.empty())
        return "No hay dinero que devolver. Las piezas regresan al inventario.";
    return fmt::format("Se devuelve {}. Las piezas regresan al inventario.", parts);
}

void cancel_ticket_and_print(App& app, Id sale_id)
{
    TicketsState& view = app.tickets;
    // Comes before the cancellation, which is booked on this shift. Without one the card stays as
    // it is, with the reason typed.
    const std::optional<Id> shift = ensure_shift_started(app);
    if (!shift)
        return;
    const Result<Refund> refund = cancel_sale(app.db, get_acting_user(app), *shift, sale_id, view.reason);
    if (!refund) {
        // The mode is left alone, so the question stays open with the error under it and can be
        // answered again.
        view.card_error = display_app_error(refund.error());
        return;
    }
    view.card_mode = CardMode::Idle;
    view.card_error.clear();
    if (app.settings.print_ticket) {
        const std::string cashier = get_logged_in_user(app).name;
        print_document(app, build_cancellation_receipt(app.settings, cashier, sale_id, view.reason, refund->cash));
    }
    // Only the cash part comes out of the drawer; a refund to a card or a wallet does not open it.
    if (refund->cash > 0)
        ask_to_open_drawer(app, fmt::format("Para devolver {} al cliente.", format_money(refund->cash)));
    set_status(app, fmt::format("Ticket {} cancelado.", sale_id));
}

std::vector<ReturnedPiece> collect_returned_pieces(std::span<const std::int64_t> return_qty)
{
    std::vector<ReturnedPiece> pieces;
    // `line` counts the zeros too, because it is the position on the ticket: {0, 2, 0, 1} gives
    // the pieces {1, 2} and {3, 1}.
    for (std::int64_t line = 0; const std::int64_t qty : return_qty) {
        if (qty > 0)
            pieces.push_back({line, qty});
        ++line;
    }
    return pieces;
}

void take_credit_to_sale(App& app, ExchangeReturn exchange)
{
    // An approver is named only when somebody other than the logged-in user is acting.
    if (const User acting = get_acting_user(app); acting.id != get_logged_in_user(app).id)
        exchange.approver = acting;
    app.tickets.card_mode = CardMode::Idle;
    begin_exchange(app, std::move(exchange));
}

void delete_shown_ticket(App& app, Id sale_id)
{
    report_deletion(app, delete_ticket(app.db, get_acting_user(app), sale_id),
                    fmt::format("Ticket {} borrado.", sale_id));
}

void delete_shown_layaway(App& app, Id layaway_id)
{
    report_deletion(app, delete_layaway(app.db, get_acting_user(app), layaway_id),
                    fmt::format("Apartado A-{} borrado.", layaway_id));
}

} // namespace tendora
