/*
 * Draws the sale or layaway chosen in app.tickets, with the buttons that act on it. The state
 * holds only an id, and in each frame the record is fetched through look_up; one that is not there
 * ends in drop_selection, which clears the choice. Reprinting and deleting go to the functions of
 * tickets/acciones.h, and a cash sale that still stands also gets the card for cancelling or
 * exchanging. Sales and layaways share the drawing of pieces and totals and the delete button.
 */
#include "tickets/detalle.h"

#include "comun/codigos.h"
#include "comun/texto.h"
#include "db/apartados/apartados.h"
#include "estado/tickets.h"
#include "servicios/enlaces.h"
#include "servicios/lectura.h"
#include "servicios/sesion.h"
#include "tickets/acciones.h"
#include "tickets/cambio.h"
#include "widgets/dialogo.h"
#include "widgets/lista.h"

#include <fmt/format.h>

namespace tendora {

namespace {

constexpr TextStyle quiet{.color = color::muted};

void draw_title(Ui& ui, const std::string& title)
{
    label_wrapped(ui, title, {.pt = 24, .semi = true});
}

// The caller decides what the amount is: a sale passes line_amount and the discount of the line, a
// layaway the price of the item and no discount.
void draw_piece(Ui& ui, const SaleItem& item, Cents amount, Cents discount)
{
    ui.row([&](Ui& row) {
        // The amounts take their place first, so the description wraps in the width that is left
        // and cannot push them out.
        row.right_side([&](Ui& end) {
            label(end, format_money(amount), {.whole = true});
            if (discount > 0)
                label(end, fmt::format("(−{})", format_money(discount)), {.color = color::green, .whole = true});
        });
        label_wrapped(row, fmt::format("{} × {}", item.qty, item.description));
    });
}

void draw_total(Ui& ui, Cents total, float pt)
{
    const TextStyle large{.pt = pt, .semi = true};
    separator(ui);
    value_line(ui, "Total", format_money(total), large, large);
}

/// For administrators. Returns whether it was asked for and confirmed.
bool confirm_delete_button(App& app, Ui& ui, std::string_view question)
{
    // For anybody else the button is not even drawn, since && stops at the first test. The acting
    // user counts, so an approving administrator will do. delete_pending carries the open question
    // from frame to frame, for sales and layaways alike, and drop_selection reads it as a sign of
    // unfinished work.
    return get_acting_user(app).is_admin() &&
           delete_button(ui, icon_text(ui, icon::trash, "Borrar ticket"), question, app.tickets.delete_pending,
                         look::light_danger, 0, color::red);
}

/// Only whoever was in the middle of something with it needs to be told that it is gone.
void drop_selection(App& app, const AppError& not_there)
{
    if (app.tickets.delete_pending || app.tickets.card_mode != CardMode::Idle)
        report_failed_read(app, not_there);
    // Cleared whether or not anything was reported; otherwise the next frame would look for the
    // same missing record again.
    app.tickets.clear_selection();
}

// -- a ticket

void draw_payments(Ui& ui, const Sale& sale)
{
    if (sale.cash > 0)
        label_wrapped(
            ui, fmt::format("Efectivo {} · cambio {}", format_money(sale.cash), format_money(sale.change_given)),
            quiet);
    // An amount of zero gets no line, so a sale paid by card alone shows only "Tarjeta". Cash is
    // written apart from these because its change belongs on the same line.
    const auto line_if_any = [&](std::string_view caption, Cents amount) {
        if (amount > 0)
            label_wrapped(ui, fmt::format("{} {}", caption, format_money(amount)), quiet);
    };
    line_if_any("Tarjeta", sale.card);
    line_if_any("Transferencia", sale.transfer);
    line_if_any("Monedero", sale.wallet_used);
    line_if_any("Saldo a favor de un cambio", sale.credit_used);
}

void draw_sale_card(Ui& ui, const Sale& sale, std::span<const SaleItem> items)
{
    draw_title(ui, fmt::format("Ticket {} · {}", sale.id, sale_kind_label(sale.kind)));
    label_wrapped(ui, fmt::format("{} · vendió {}", timestamp_to_display(sale.created_at), sale.cashier_name),
                  quiet);
    if (!sale.customer_name.empty())
        label_wrapped(ui, "Cliente: " + sale.customer_name);
    if (!items.empty()) // an exchange may have taken them all back
        separator(ui);
    for (const SaleItem& item : items)
        draw_piece(ui, item, line_amount(item), item.discount);
    // This discount is on the ticket as a whole; those of single pieces stand beside their
    // amounts.
    if (sale.discount > 0)
        value_line(ui, "Descuento al ticket:", "−" + format_money(sale.discount), {.color = color::green},
                   {.color = color::green});
    draw_total(ui, sale.total, 26);
    draw_payments(ui, sale);
    if (sale.is_cancelled())
        label_wrapped(ui, fmt::format("CANCELADO por {}: {}", sale.canceller_name, sale.cancel_reason),
                      {.semi = true, .color = color::red});
}

void draw_sale_detail(App& app, Ui& ui, Id id)
{
    const std::optional<SaleDetail>& ticket = look_up(app, get_sale_detail, id);
    // The id may outlive its ticket, for instance when the ticket is deleted elsewhere while it is
    // shown here.
    if (!ticket)
        return drop_selection(app, make_sale_not_found_error(id));
    const Sale& sale = ticket->sale;
    app.tickets.keep_to(sale.created_at);
    wide_card(ui, [&](Ui& card) { draw_sale_card(card, sale, ticket->items); });
    if (action_button(ui, icon_text(ui, icon::print, "Reimprimir ticket"), look::secondary).clicked)
        reprint_ticket(app, id);
    // A sale of this kind hands over a layaway, and deleting it reaches further than the ticket on
    // screen, so the question has to say so before anybody confirms.
    const std::string_view question = sale.kind == SaleKind::layaway
                                          ? "Este ticket es la entrega de un apartado: se borra el apartado "
                                            "completo con su anticipo y abonos. Quedará en la papelera."
                                          : "¿Borrar este ticket y todos sus registros? Quedará en la papelera.";
    if (confirm_delete_button(app, ui, question))
        delete_shown_ticket(app, id);
    // A cash sale that stands gets the card, which applies its own rules of day and permission.
    // Other sales that stand get only a note, and only for those who are not administrators, as an
    // administrator has the delete button above. A cancelled sale gets neither.
    if (sale.is_cash_sale() && !sale.is_cancelled())
        draw_cancel_exchange_card(app, ui, *ticket);
    else if (!sale.is_cancelled() && !get_acting_user(app).is_admin())
        label_wrapped(ui, "Este ticket no se cancela: solo administración puede borrarlo.", quiet);
}

// -- a layaway

void draw_layaway_card(App& app, Ui& ui, const Layaway& layaway)
{
    draw_title(ui, fmt::format("Apartado A-{} · {}", layaway.id, get_layaway_status_label(layaway)));
    label_wrapped(ui, fmt::format("{} · atendió {}", timestamp_to_display(layaway.created_at), layaway.user_name),
                  quiet);
    // The caption and the name are separate items, so that only the name is a link to the
    // customer's profile.
    ui.row({.gap = Vec{5, 0}}, [&](Ui& row) {
        label(row, "Cliente:");
        if (link(row, layaway.customer_name).clicked)
            open_customer_profile(app, layaway.customer_id);
    });
    label(ui, "Fecha límite: " + day_text_to_display(layaway.due_date));
    // The place is worked out from the customer's name alone; the layaway itself is not asked for
    // one.
    label(ui, fmt::format("Lugar: {}", classify_customer_zone(layaway.customer_name)));
    separator(ui);
    // The items are loaded in the shape of sale items, which lets draw_piece serve both kinds of
    // ticket.
    for (const SaleItem& item : look_up(app, load_layaway_items_as_sale_items, layaway.id))
        draw_piece(ui, item, item.price, 0);
    draw_total(ui, layaway.total, 24);
    label_wrapped(
        ui, fmt::format("Pagado {} · Resta {}", format_money(layaway.paid), format_money(layaway.remaining())),
        quiet);
}

void draw_layaway_detail(App& app, Ui& ui, Id id)
{
    const std::optional<Layaway>& layaway = look_up(app, get_layaway, id);
    if (!layaway)
        return drop_selection(app, make_layaway_not_found_error());
    app.tickets.keep_to(layaway->created_at);
    wide_card(ui, [&](Ui& card) { draw_layaway_card(app, card, *layaway); });
    // Nothing here takes a payment or hands over the pieces; the button goes to the layaway
    // itself, under its customer.
    if (action_button(ui, "Abrir en Apartados", look::primary).clicked)
        open_layaway(app, layaway->customer_id, id);
    if (confirm_delete_button(app, ui,
                              "¿Borrar este apartado con su anticipo, abonos y entrega? Si seguía activo, las "
                              "piezas regresan al inventario. Quedará en la papelera."))
        delete_shown_layaway(app, id);
}

} // namespace

void draw_ticket_detail(App& app, Ui& ui)
{
    // The layaway is looked at first, so it would win if both ids were set.
    if (app.tickets.selected_layaway)
        draw_layaway_detail(app, ui, *app.tickets.selected_layaway);
    else if (app.tickets.selected_sale)
        draw_sale_detail(app, ui, *app.tickets.selected_sale);
    else
        nothing_chosen(ui, icon::ticket);
}

} // namespace tendora
