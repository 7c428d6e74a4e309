/*
 * Draws the card that cancels a cash ticket or exchanges some of its pieces. app.tickets.card_mode
 * chooses between the two buttons, the question before a cancellation and the exchange panel, and
 * the clicks change that mode. The panel keeps a count for each line in return_qty, asks the store
 * what credit those pieces are worth, and goes on to the sale only with such an offer. The
 * cancellation and the move to the sale are left to cancel_ticket_and_print and
 * take_credit_to_sale.
 */
#include "tickets/cambio.h"

#include "db/usuarios/usuarios.h"
#include "db/ventas/cancelacion.h"
#include "estado/tickets.h"
#include "servicios/autorizacion.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "tickets/acciones.h"
#include "widgets/cantidad.h"
#include "widgets/dialogo.h"
#include "widgets/formulario.h"

#include <fmt/format.h>

namespace tendora {

namespace {

void draw_cancel_exchange_buttons(Ui& ui, TicketsState& view)
{
    ui.columns(2, [&](int column, Ui& half) {
        if (column == 0 && action_button(half, "Hacer cambio", look::primary).clicked) {
            // The counts are emptied here so that draw_exchange_panel fills them with zeros again;
            // otherwise those of an earlier exchange would come back.
            view.card_mode = CardMode::Exchange;
            view.return_qty.clear();
        }
        if (column == 1 && action_button(half, "Cancelar venta", look::light_danger).clicked) {
            view.card_mode = CardMode::ConfirmCancel;
            view.reason.clear();
        }
    });
}

void draw_cancel_question(App& app, Ui& ui, const Sale& sale)
{
    TicketsState& view = app.tickets;
    const auto draw_reason = [&](Ui& form) {
        form_row(form, "Motivo:", [&](Ui& cell) {
            text_field(cell, view.reason, {.width = 0, .focus = true, .name = "Motivo"});
        });
    };
    const Answer answer = inline_question(ui, describe_refund(sale_refund(sale)),
                                          {.yes = "Sí, cancelar", .halves = true}, draw_reason);
    // The mode is not reset here: cancel_ticket_and_print does that when it succeeds, and a
    // refused cancellation keeps the question and its reason on screen.
    if (answer == Answer::Yes)
        cancel_ticket_and_print(app, sale.id);
    if (answer == Answer::No) {
        view.card_mode = CardMode::Idle;
        view.card_error.clear();
    }
}

// -- the exchange

void draw_exchange_line(Ui& ui, std::int64_t& count, const SaleItem& item)
{
    ui.row([&](Ui& row) {
        // The stepper gives the change, not the new count. The clamp keeps the sum between nothing
        // and what was sold: with 2 sold and a count of 2, one more step gives 3 and falls back to
        // 2.
        count = std::clamp<std::int64_t>(count + draw_quantity_stepper_row(row, count, 48), 0, item.qty);
        label_wrapped(row,
                      fmt::format("de {} × {} ({})", item.qty, item.description, format_money(line_amount(item))));
    });
}

/// Null without pieces, and when they cannot be taken back.
const ExchangeReturn* look_up_offer(App& app, Id sale_id, const std::vector<ReturnedPiece>& pieces)
{
    if (pieces.empty())
        return nullptr;
    // The pointer returned leads into the result that `remembered` hands out, so use it within the
    // frame and do not store it.
    const Result<ExchangeReturn>& offer = remembered(app.db, offer_exchange, sale_id, pieces);
    return offer ? &*offer : nullptr;
}

void draw_credit(Ui& ui, Cents credit)
{
    const std::string text = "Saldo a favor del cliente: " + format_money(credit);
    label(ui, text, shrink_to_fit(ui, text, {.pt = 20, .semi = true, .color = color::green}, ui.avail().x));
    label_wrapped(
        ui, "Sirve para llevarse otra cosa; no se devuelve dinero. Las prendas regresan al inventario al cobrar.",
        {.pt = 15, .color = color::muted});
}

Answer draw_exchange_actions(Ui& ui, bool has_credit)
{
    constexpr float back_width = 120;
    constexpr float least_width = 225;
    const float room = ui.avail().x;
    // With room for 400 and a gap of 10, 400 - 120 - 10 = 270 is enough and the buttons share a
    // line. With 340 only 210 would be left, less than 225, so each takes the full width and the
    // row wraps.
    const float beside = room - back_width - ui.gap.x;
    const bool stacked = beside < least_width;
    Answer answer = Answer::None;
    ui.row({.wrap = true}, [&](Ui& row) {
        if (action_button(row, "Ir a Cobrar con el saldo", look::primary, stacked ? room : beside, 44, has_credit)
                .clicked)
            answer = Answer::Yes;
        if (action_button(row, "Regresar", look::secondary, stacked ? room : back_width).clicked)
            answer = Answer::No;
    });
    return answer;
}

void draw_exchange_panel(App& app, Ui& ui, const SaleDetail& ticket)
{
    TicketsState& view = app.tickets;
    // The sizes differ after "Hacer cambio" has emptied the counts. They must match before the
    // loop, which uses one index for both.
    if (view.return_qty.size() != ticket.items.size())
        view.return_qty.assign(ticket.items.size(), 0);
    caution_text(ui, "¿Qué prendas se van a cambiar?");
    for (std::size_t line = 0; line < ticket.items.size(); ++line)
        draw_exchange_line(ui, view.return_qty[line], ticket.items[line]);

    // Looked up after the steppers, so the credit already fits a count changed in this frame.
    const ExchangeReturn* offer = look_up_offer(app, ticket.sale.id, collect_returned_pieces(view.return_qty));
    if (offer)
        draw_credit(ui, offer->credit);
    // The button learns whether there is an offer; `*offer` below relies on Yes not coming without
    // one.
    const Answer answer = draw_exchange_actions(ui, offer != nullptr);
    if (answer == Answer::Yes)
        take_credit_to_sale(app, *offer);
    if (answer == Answer::No)
        view.card_mode = CardMode::Idle;
}

void draw_options(App& app, Ui& ui, const SaleDetail& ticket)
{
    switch (app.tickets.card_mode) {
    case CardMode::Idle:
        return draw_cancel_exchange_buttons(ui, app.tickets);
    case CardMode::ConfirmCancel:
        return draw_cancel_question(app, ui, ticket.sale);
    case CardMode::Exchange:
        return draw_exchange_panel(app, ui, ticket);
    }
}

void draw_card(App& app, Ui& ui, const SaleDetail& ticket)
{
    // The day is checked before the permission: an approval would not help with an older ticket,
    // so none is asked for.
    if (!is_sold_today(ticket.sale)) {
        label_wrapped(ui, "Solo se pueden cancelar o cambiar tickets del mismo día.", {.color = color::muted});
    } else if (look_up(app, has_permission, get_acting_user(app), Permission::Cancellations)) {
        draw_options(app, ui, ticket);
        error_text(ui, app.tickets.card_error);
    } else {
        // The permission is looked up for the acting user, so a seller can get the options through
        // somebody else's approval.
        draw_authorization_button(app, ui, look::primary);
    }
}

} // namespace

void draw_cancel_exchange_card(App& app, Ui& ui, const SaleDetail& ticket)
{
    // An exchange scrolls into view with room for its credit: scrolling later would move "+" from under the
    // pointer.
    constexpr float credit_height = 96;
    // Read before the card is drawn, since a click inside may change the mode: the blank and the
    // scrolling must both follow the mode in which the frame began.
    const bool exchanging = app.tickets.card_mode == CardMode::Exchange;
    const Rect whole = ui.column([&](Ui& column) {
        wide_card(column, "Cancelación o cambio", [&](Ui& card) { draw_card(app, card, ticket); });
        // The blank holds the place of the credit until a piece is chosen; from then on the credit
        // itself takes it.
        if (exchanging && collect_returned_pieces(app.tickets.return_qty).empty())
            column.take({1, credit_height});
    });
    if (exchanging)
        ui.reveal_when_new(whole, "cambio");
}

} // namespace tendora
